#include "xmltext.h"

#include <QXmlStreamReader>
#include <gtest/gtest.h>

TEST(XmlText, IndentsAndCloses)
{
    XmlText xml;
    xml.XMLOpenElement(u"character"_qs);
    xml.XMLWriteElement(u"name"_qs, u"Al <the Great> & Sons \u00A9");
    xml.XMLWriteCData(u"notes"_qs, u"a<b");
    xml.XMLCloseElement();
    xml.XMLCloseElement();
    EXPECT_EQ(xml.bytes(),
              "<?xml version=\"1.0\" encoding=\"iso-8859-1\" ?>\r\n"
              "<character>\r\n"
              "  <name>Al &lt;the Great&gt; &amp; Sons &#169;</name>\r\n"
              "  <notes><![CDATA[a<b]]></notes>\r\n"
              "</character>\r\n");
}

TEST(XmlText, AnyValueCanBeReadAgain)
{
    const QString value = u"]]> \u0416 \U0001F409 \u00FC \u20AC \x01 ]]]]>>"_qs;
    XmlText xml;
    xml.XMLOpenElement(u"3 step#"_qs);
    xml.XMLWriteCData(u"a"_qs, value);
    xml.XMLWriteElement(u"a"_qs, value);
    xml.XMLCloseElement();

    QXmlStreamReader reader(xml.bytes());
    ASSERT_TRUE(reader.readNextStartElement());
    EXPECT_EQ(reader.name(), u"__step_");
    const QString expected = QString(value).remove(QChar(1));
    while (reader.readNextStartElement())
        EXPECT_EQ(reader.readElementText(), expected);
    EXPECT_FALSE(reader.hasError()) << reader.errorString().toStdString();
}
