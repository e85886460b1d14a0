#pragma once

#include <QStringList>

#include <vector>

struct Trait
{
    const char *name; ///< "SK:Sword=14": up to this score, level or count
    const char *modifiers = ""; ///< "Craft:Well Made, Craft:Silvered"
    const char *loads = "";     ///< "Travelling, Fighting"
    const char *inside = "";    ///< the piece of equipment that holds it
};

struct LogEntry
{
    const char *date, *campaignDate;
    double points;
    const char *caption, *notes;
};

struct Example
{
    const char *file, *name, *player;
    const char *height, *weight, *age;
    const char *appearance;
    QStringList description, notes; ///< paragraphs
    QStringList answers;            ///< in the order of the questions
    std::vector<Trait> traits;
    const char *load;
    const char *parriesWith;
    std::vector<LogEntry> log;
};

// clang-format off
inline const std::vector<Example> exampleCharacters = {
    {
        .file = "Hedda Varn, warrior",
        .name = "Hedda Varn",
        .player = "Anna",
        .height = "5 feet 11",
        .weight = "170 pounds",
        .age = "31",
        .appearance = "Broad shoulders, cropped fair hair, a scar from the left ear to the chin.",
        .description = {
            "Hedda held the bridge at Corrow for an hour with nine others. Four of them walked home.",
            "She speaks little, sleeps in her boots and pays for every drink. Lord Ansel owes her a horse, and both of them know it.",
        },
        .notes = {
            "Swore before the Green Judge never to strike someone who kneels.",
            "The sword is called Widow. It was her aunt's.",
        },
        .answers = {"Never to strike someone who kneels", "Widow"},
        .traits = {
            {"ST:ST=13"}, {"ST:DX=13"}, {"ST:HT=12"}, {"ST:Hit Points=14"},
            {"AD:Battle Calm"}, {"AD:Heavy Hand=1"}, {"AD:Cold Nerve=2"}, {"AD:Wealthy=2"}, {"AD:Good Name=1"},
            {"DI:Hot Blood"}, {"DI:Oath=2"}, {"DI:Hard Face=1"}, {"DI:Sleepless=1"}, {"DI:Sworn Foe=1"}, {"DI:Cannot Lie"},
            {"QU:Sleeps in Boots"}, {"QU:Never Sits Back to Door"}, {"QU:Always Tips"}, {"QU:Hates Turnips"},
            {"SK:Sword=16"}, {"SK:Shield=15"}, {"SK:Spear=12"}, {"SK:Brawling=13"}, {"SK:Riding=13"}, {"SK:Disarming Cut=14"}, {"SK:Shield Bind=13"},
            {"SK:Tactics=9"}, {"SK:Leadership=10"}, {"SK:Intimidation=10"}, {"SK:First Care=10"}, {"SK:Heraldry=9"},
            {"SK:Courtly Manners=9"}, {"SK:Running=11"},
            {"EQ:Longsword", "Craft:Well Made", "Armed, Travelling"},
            {"PE:Named Blade"},
            {"EQ:Round Shield", "", "Armed, Travelling"},
            {"EQ:Dagger", "", "Armed, Travelling, In Town"},
            {"EQ:Ring Shirt", "", "Armed, Travelling"},
            {"EQ:Leather Sleeves", "", "Armed, Travelling"},
            {"EQ:Leather Leggings", "", "Armed, Travelling"},
            {"EQ:Kettle Hat", "", "Armed, Travelling"},
            {"EQ:Leather Gloves", "", "Armed, Travelling"},
            {"EQ:Boots", "", "Armed, Travelling, In Town"},
            {"EQ:Boar Spear", "", "Travelling"},
            {"EQ:Backpack", "", "Travelling"},
            {"EQ:Bedroll", "", "", "Backpack"},
            {"EQ:Water Skin", "", "", "Backpack"},
            {"EQ:Tinder Box", "", "", "Backpack"},
            {"EQ:Travel Bread=9", "", "", "Backpack"},
            {"EQ:Belt Pouch", "", "Armed, Travelling, In Town"},
        },
        .load = "Armed",
        .parriesWith = "Sword",
        .log = {
            {"3/1/2024", "12th of Thaw, 611", 0, "Initial Character Creation", "Made for the campaign The Old Roads."},
            {"3/15/2024", "14th of Thaw, 611", 2, "The ferry at Ashmere", "Brought the salt across and the ferryman home."},
            {"4/5/2024", "2nd of Seed, 611", 3, "Wolves on two legs", "Found the camp of the raiders, and left before they found us."},
        },
    },
    {
        .file = "Tobin Quill, mage",
        .name = "Tobin Quill",
        .player = "Marek",
        .height = "5 feet 7",
        .weight = "135 pounds",
        .age = "24",
        .appearance = "Ink on both hands, singed eyebrows, a coat with too many pockets.",
        .description = {
            "Tobin learned his letters from a burned library. He still smells of smoke when it rains.",
            "Ask him a question and he has an answer. Ask him another, and he has a book about it.",
        },
        .notes = {
            "Owes the library of Vessmark two books and a roof.",
            "Writes a letter to his sister every week. She answers in riddles.",
        },
        .answers = {"Fire", "the rector of Vessmark"},
        .traits = {
            {"ST:ST=9"}, {"ST:DX=11"}, {"ST:IQ=14"}, {"ST:HT=11"}, {"ST:Fatigue Points=14"},
            {"AD:Spellgift=3"}, {"AD:College Bond (%college%)=1"}, {"AD:Long Memory=1"}, {"AD:Quick Study"},
            {"DI:Too Curious"}, {"DI:Weak Chest=1"}, {"DI:Near-Sighted"}, {"DI:Faint Heart"}, {"DI:Grudge"},
            {"PE:Neat Hand"}, {"PE:Thimble Charm"},
            {"QU:Collects Buttons"}, {"QU:Hums"}, {"QU:Late Payer"}, {"QU:Fond of Rain"},
            {"SP:Spark"}, {"SP:Tend Flame"}, {"SP:Warm Hands"}, {"SP:Torch Without Wood"}, {"SP:Thrown Ember=17"},
            {"SP:Wall of Fire"}, {"SP:Glow"}, {"SP:See in Darkness"}, {"SP:Painted Air"}, {"SP:Chalk Line"},
            {"SP:Turn Aside=16"}, {"SP:Numb Pain"}, {"SP:Close Wound"}, {"SP:Breeze"}, {"SP:Shield of Air"},
            {"SP:Feather Fall"}, {"SP:Sense Mood"}, {"SP:Calm"},
            {"SK:Spell Theory=13"}, {"SK:Staff=12"}, {"SK:Throwing=12"}, {"SK:History=12"}, {"SK:Star Lore=13"}, {"SK:Herb Lore=12"},
            {"SK:Bluff=13"}, {"SK:Riddles=14"}, {"SK:Old Kharn=12"}, {"SK:Vessic=13"},
            {"EQ:Quarterstaff", "", "On the Road, In Town"},
            {"EQ:Long Knife", "", "On the Road"},
            {"EQ:Quilted Coat", "", "On the Road"},
            {"EQ:Boots", "", "On the Road, In Town"},
            {"EQ:Belt Pouch", "", "On the Road, In Town"},
            {"EQ:Backpack", "", "On the Road"},
            {"EQ:Writing Case", "", "", "Backpack"},
            {"EQ:Blank Book", "", "", "Backpack"},
            {"EQ:Chalk=4", "", "", "Backpack"},
            {"EQ:Blanket", "", "", "Backpack"},
            {"EQ:Travel Bread=6", "", "", "Backpack"},
            {"EQ:Water Skin", "", "On the Road"},
        },
        .load = "On the Road",
        .parriesWith = "Staff",
        .log = {
            {"3/1/2024", "12th of Thaw, 611", 0, "Initial Character Creation", "Made for the campaign The Old Roads."},
            {"3/15/2024", "14th of Thaw, 611", 2, "The ferry at Ashmere", "Lit the far bank, and a little of the ferry."},
        },
    },
    {
        .file = "Wren Ashby, scout",
        .name = "Wren Ashby",
        .player = "Jonas",
        .height = "5 feet 5",
        .weight = "125 pounds",
        .age = "27",
        .appearance = "Weather-brown, quick green eyes, a hat with three holes in it.",
        .description = {
            "Wren has mapped every path between the Reedlands and Skarn Pass, and trusts none of the maps.",
            "People say that she talks to her mule. It is true, and the mule is right more often than not.",
        },
        .notes = {"The mule is called Bishop.", "Hid a rope and a week's bread under the third milestone north of Corrow."},
        .answers = {"Corrow Downs"},
        .traits = {
            {"ST:ST=11"}, {"ST:DX=14"}, {"ST:IQ=11"}, {"ST:HT=11"}, {"ST:Perception=13"},
            {"AD:Born Woodsman=1"}, {"AD:True Bearing"}, {"AD:Owl Eyes=1"}, {"AD:Wealthy=3"}, {"AD:Sleeps Light"}, {"AD:Steady Feet"},
            {"DI:Landless=1"}, {"DI:Outlander"}, {"DI:Coin Fever"}, {"DI:Too Curious"}, {"DI:Ill Star"}, {"DI:Night Cough"},
            {"PE:Always Has String"}, {"PE:Fire in the Rain"}, {"SK:Foraging=13"},
            {"QU:Counts Stairs"}, {"QU:Proverbs"}, {"QU:Talks to Horses"}, {"QU:Vain about Hair"},
            {"SK:Bow=16"}, {"SK:Knife=14"}, {"SK:Stealth=14"}, {"SK:Tracking=14"}, {"SK:Trapping=11"},
            {"SK:Pathfinding=13"}, {"SK:Weather Sense=11"}, {"SK:Climbing=15"}, {"SK:Riding=15"}, {"SK:Boats=15"}, {"SK:Swimming=11"},
            {"SK:Fishing=13"}, {"SK:Camouflage=11"}, {"SK:Cooking=10"}, {"SK:Bargaining=10"}, {"SK:Homeland Lore"},
            {"EQ:Hunting Bow", "Craft:Well Made", "Travelling, Hunting"},
            {"EQ:Arrows=20", "", "Travelling, Hunting"},
            {"EQ:Long Knife", "", "Travelling, Hunting, In Town"},
            {"EQ:Hand Axe", "", "Travelling"},
            {"EQ:Leather Jack", "", "Travelling, Hunting"},
            {"EQ:Leather Leggings", "", "Travelling, Hunting"},
            {"EQ:Leather Cap", "", "Travelling"},
            {"EQ:Boots", "", "Travelling, Hunting, In Town"},
            {"EQ:Belt Pouch", "", "Travelling, Hunting, In Town"},
            {"EQ:Tinder Box", "", "", "Belt Pouch"},
            {"EQ:Fishing Line", "", "", "Belt Pouch"},
            {"EQ:Backpack", "", "Travelling"},
            {"EQ:Blanket", "", "", "Backpack"},
            {"EQ:Cooking Pot", "", "", "Backpack"},
            {"EQ:Hemp Rope=2", "", "", "Backpack"},
            {"EQ:Grappling Iron", "", "", "Backpack"},
            {"EQ:Travel Bread=9", "", "", "Backpack"},
            {"EQ:Torch=3", "", "", "Backpack"},
            {"EQ:Climbing Spikes", "", "", "Backpack"},
            {"EQ:Water Skin", "", "Travelling, Hunting"},
            {"EQ:Spyglass", "", "Travelling, Hunting"},
            {"EQ:Healer Bag", "", "Travelling"},
            {"EQ:Mule", "", "On the Mule"},
            {"EQ:Small Tent", "", "", "Mule"},
            {"EQ:Bedroll", "", "", "Mule"},
            {"EQ:Lantern", "", "", "Mule"},
            {"EQ:Lamp Oil=4", "", "", "Mule"},
            {"EQ:Snowshoes", "", "", "Mule"},
        },
        .load = "Travelling",
        .parriesWith = "Knife",
        .log = {
            {"3/1/2024", "12th of Thaw, 611", 0, "Initial Character Creation", "Made for the campaign The Old Roads."},
            {"4/5/2024", "2nd of Seed, 611", 3, "Wolves on two legs", "Followed the raiders for two days without being seen."},
            {"4/19/2024", "9th of Seed, 611", 1, "A bridge too few", "Found the ford. Lost the hat, and found it again."},
        },
    },
    {
        .file = "Gorm Slatehand, sellsword",
        .name = "Gorm Slatehand",
        .player = "Priya",
        .height = "5 feet 2",
        .weight = "230 pounds",
        .age = "44",
        .appearance = "Grey as slate, with a beard in two braids and a nose that was broken twice.",
        .description = {
            "Gorm fights for whoever pays first, and stays bought. He has buried three captains, each with a good word and a stone.",
        },
        .notes = {"Still waits for his pay from the siege of Vessmark: eleven marks, and an apology."},
        .answers = {"6Axe 2, 6Gambling, 6Brawling"},
        .traits = {
            {"TE:Brakkar"}, {"TE:Sellsword"},
            {"ST:ST=13"}, {"ST:DX=13"}, {"ST:HT=12"}, {"AD:Battle Calm"}, {"AD:Stout Frame=2"}, {"SK:Sword=15"}, {"SK:Shield=14"}, {"SK:Axe=16"}, {"SK:Tactics=8"}, {"SK:Brewing=9"}, {"SK:Masonry=10"}, {"SK:Singing=12"},
            {"AD:Wealthy=2"}, {"DI:Coin Fever"}, {"DI:Sworn Foe=1"}, {"DI:Black Moods"},
            {"PE:Steady Drinker"}, {"PE:Old Campaigner"},
            {"QU:Old-Fashioned Oaths"}, {"QU:Slow to Wake"}, {"QU:Dislikes Magic"},
            {"EQ:War Axe", "", "Armed"},
            {"EQ:Leather Cap", "", "Armed"},
            {"EQ:Boots", "", "Armed, Off Duty"},
            {"EQ:Water Skin", "", "Armed, Off Duty"},
            {"EQ:Longsword", "", "Armed"}, {"EQ:Round Shield", "", "Armed"}, {"EQ:Leather Jack", "", "Armed"},
        },
        .load = "Armed",
        .parriesWith = "Sword",
        .log = {
            {"3/1/2024", "12th of Thaw, 611", 0, "Initial Character Creation", "Made for the campaign The Old Roads."},
            {"4/19/2024", "9th of Seed, 611", 2, "A bridge too few", "Held the rope. Did not let go."},
        },
    },
};
// clang-format on
