/*
 * Holds the lessons as fixed data: a prologue, three seasons of seven, and texts for single
 * concerns. Two small builders make the entries: lesson finds the action by its button label,
 * while talk sets up a conversation with an opening message and a fixed label. What is meant for
 * one concern is either another body of a common lesson or a whole lesson of its own, filed under
 * the concern and a number. Choosing between them is left to whoever reads these tables.
 */
import type { HomeInsightAction } from "@/features/mind/insights/pipeline/dailyBundle";
import type { MainConcern } from "@/features/user/profile/types";

export interface Lesson {
  /** The title comes back as the sentence to remember. */
  title: string;
  /** At most 60 characters: what is longer, the homework cuts. */
  body: string;
  /**
   * In lesson, the label alone decides this: 看报告 and 看趋势 both lead to the report, and a label
   * without an entry in HOMEWORK fails to compile.
   */
  action: HomeInsightAction;
  actionLabel: string;
  /** The body for a concern, in the place of what it hears every evening. */
  bodies?: Partial<Record<MainConcern, string>>;
}

/** The homework of a lesson, by its button. */
const HOMEWORK = {
  "30秒打卡": { kind: "morning_checkin" },
  去打卡: { kind: "morning_checkin" },
  明早打卡: { kind: "morning_checkin" },
  打卡确认: { kind: "morning_checkin" },
  跟Velmo练: { kind: "companion_tool", tool: "meditation" },
  开监测: { kind: "sleep_monitor" },
  开监测锚定: { kind: "sleep_monitor" },
  助眠音律: { kind: "sound_player" },
  去报告核对: { kind: "report" },
  看周肖像: { kind: "report" },
  看趋势: { kind: "report" },
  看报告: { kind: "report" },
} as const satisfies Record<string, HomeInsightAction>;

const lesson = (
  title: string,
  actionLabel: keyof typeof HOMEWORK,
  body: string,
  bodies?: Lesson["bodies"],
): Lesson => ({
  title,
  body,
  action: HOMEWORK[actionLabel],
  actionLabel,
  ...(bodies && { bodies }),
});

/** The user begins to talk to Velmo with these words. */
const talk = (title: string, initialMessage: string, body: string, bodies?: Lesson["bodies"]): Lesson => ({
  title,
  body,
  action: { kind: "companion", initialMessage },
  actionLabel: "找Velmo",
  ...(bodies && { bodies }),
});

/** Who has named a concern hears its lesson nearly every evening. */
export const CONCERN_LESSONS: Readonly<Record<MainConcern, string>> = {
  racing_mind: "脑子夜里爱翻旧账，很多人都这样。想到什么，先写一句搁在纸上，明早再看。",
  onset: "躺下半天还醒着，白天还没从身上下来。灯先暗一点，动作小一点，让身体知道天黑了。",
  maintenance: "夜里睡得碎，睡前那一小时往往还在赶路。今晚最后那段，把一件事放慢了做。",
  early_wake: "天没亮就醒，有时是心里压着事，有时是前几天没歇够。醒了先不开灯，也不算账。",
  irregular: "作息乱了，先不用全改。每晚关灯前，都先做同一个动作，比如拉窗帘。",
};

/**
 * Stands outside SEASONS, so it doesn't count among the seven lessons of the first season.
 */
export const PROLOGUE: Lesson = lesson(
  "人来了，就算到课",
  "30秒打卡",
  "这儿一晚只讲一件事，几分钟。没有考试，也不比谁睡得久。明早醒了打个卡，三十秒，第一课就有了。",
  { racing_mind: "脑子停不下来，也能来上课。让它坐旁边，今晚先不点它的名。" },
);

/**
 * Seven evenings make the week that the last lesson looks back on. The second and fifth carry
 * another body for one concern: in the fifth, maintenance is told not to count how often it wakes.
 */
const FOUNDATIONS: readonly Lesson[] = [
  lesson(
    "各人有各人的睡法",
    "去打卡",
    "有人躺下难，有人天没亮就睁眼。先认一认自己是哪种，别拿别人的尺子量。明早醒了，记一句感觉就行。",
  ),
  lesson(
    "睡前五分钟，谁也别找我",
    "跟Velmo练",
    "一天不会自己停，得有人拉闸。今晚留五分钟，不回消息，也不想明天。跟我练几口气，练歪了也算。",
    { racing_mind: "睡前留五分钟，给脑子收摊。想到的事写一句，合上本子，剩下的明天开张再说。" },
  ),
  lesson(
    "手机睡桌上，我睡床上",
    "开监测",
    "手机在枕头边，手会自己伸过去。今晚让它睡桌上，屏幕朝下。它要是值夜班，只准听，不准亮。",
  ),
  lesson(
    "深睡盯不出来",
    "助眠音律",
    "报告上的深睡，那一晚过完就定了，盯着它也不长。今晚放点声音，让耳朵有点事做，别的不管。",
  ),
  talk(
    "半夜醒了，先别看时间",
    "我半夜老醒，醒了就着急，怎么办？",
    "半夜一看时间，就开始算还能睡多久。账算清了，人也醒透了。今晚手机扣着放。醒久了就起来坐坐，困了再躺。",
    { maintenance: "你说过夜里容易醒。今晚先不数醒几次，只管一件事，醒了不看时间。" },
  ),
  lesson(
    "读自己的趋势",
    "去报告核对",
    "一晚好坏，说明不了什么。几晚连起来看，才看得出形状。去报告里核对一格，只核对一格。",
  ),
  lesson(
    "睡歪的那晚，也算数",
    "看周肖像",
    "这一周有顺的，也有歪的，都收进周肖像里。去看一眼，挑一句留着。歪的那晚也别删，它也来上过课。",
  ),
];

/**
 * The texts lean on their place: the first speaks of the seven things of season one, the sixth
 * compares two weeks, and the last calls the weekly portrait drawn again. Moving a lesson or
 * changing the length of FOUNDATIONS means rewording these.
 */
const ADVANCE: readonly Lesson[] = [
  lesson(
    "先看看走到哪儿了",
    "看趋势",
    "第一季讲了七件事，全做到的人我没见过，我自己也漏了两件。去看看趋势，还在做的那一件，接着做。",
  ),
  lesson("先把气呼出去", "跟Velmo练", "呼吸不用练得漂亮，顺手就行。每晚放下牙刷，接着呼一口长气。今晚先跟我来几轮。"),
  lesson(
    "床只管睡觉",
    "开监测",
    "在床上回消息，在床上生气，床就忘了自己是干什么的。别的事挪到椅子上办。躺久了不困，也先去椅子那儿坐坐。",
  ),
  lesson(
    "好声音，听着听着就忘了",
    "助眠音律",
    "选声音别挑最好听的，好听的会让人一直听。今晚放一段平平的，忘了它在响，就选对了。",
  ),
  talk(
    "醒了就醒了",
    "我夜里还是会醒，这回想稳住，不慌。",
    "夜里醒一回，不用审它。灯不开，账不算。醒久了就起来坐坐，困了再躺。这一套，今晚先跟我过一遍。",
  ),
  lesson(
    "两周比一晚说得准",
    "看报告",
    "一晚只会说一晚的事。把两周排在一起，看看哪几天总是晚。看出一样就够，别的今晚不改。",
  ),
  lesson(
    "睡出自己的样子",
    "看周肖像",
    "周肖像又画了一张。去看看哪一笔跟上回一样，那一笔多半就是你的。别的笔画，往后还改。",
  ),
];

/**
 * From the second lesson on, each season goes through the same actions: meditation, monitor,
 * sound, talk, report, report. The last text here says that the teaching is done, so no lesson can
 * follow it unchanged.
 */
const UPKEEP: readonly Lesson[] = [
  lesson(
    "难的是明天还做",
    "打卡确认",
    "换个新枕头，头三天都新鲜。第四天还记得做的，才算你的。留一件最省力的，明早打个卡，看它还在不在。",
  ),
  lesson(
    "身体记得，就不用你记",
    "跟Velmo练",
    "刷牙不用下决心，手自己就去了。睡前那几口气也一样，老地方，老时候，做到忘了在做。今晚再来一遍。",
  ),
  lesson(
    "白天的事，到门口为止",
    "开监测",
    "电脑进来借张桌子，工作就跟进来借张床。今晚门口放个筐，工牌和没说完的话，都先搁那儿。",
  ),
  lesson("耳朵也认路", "助眠音律", "一段声音听熟了，耳朵知道走到哪儿了。今晚不找新的，放最熟的那段，小声一点。"),
  talk(
    "坏一晚，就只是坏一晚",
    "一晚没睡好，我就开始担心下一晚，怎么办？",
    "有一晚没睡好，第二天照常过。起床的点不挪，也不用早早躺下去追。坏了一晚，别叫下一晚来赔。",
  ),
  lesson("站远一点再看", "看报告", "贴着看，每晚都是坑。站远一点，才看得出路往哪边走。去报告里先看形状，再看数字。"),
  lesson(
    "往后，自己点名",
    "看周肖像",
    "该讲的讲完了，剩下的你比我清楚。去看看周肖像，留一句给往后。我还坐这儿，你爱来就来。",
  ),
];

/**
 * The order is part of the content, since ADVANCE opens by looking back on FOUNDATIONS and UPKEEP
 * ends the course.
 */
export const SEASONS = [FOUNDATIONS, ADVANCE, UPKEEP] as const;

/** In the first season some concerns have an evening of their own. */
export const OWN_LESSONS: Partial<Record<MainConcern, Readonly<Record<number, Lesson>>>> = {
  early_wake: {
    4: lesson(
      "起床了，再去见光",
      "明早打卡",
      "天没亮就醒，灯先别开，窗帘也别拉。到了起床的点，再去窗边站一会儿。光来得准，身体也认得准。",
    ),
  },
  maintenance: {
    4: lesson(
      "给夜里留点黑",
      "助眠音律",
      "夜里醒一下，睁眼先看见的常常是灯。充电器转过去，窗帘拉严。今晚再放点声音，垫在下面。",
    ),
  },
  irregular: {
    2: lesson(
      "给灯定个下班时间",
      "开监测锚定",
      "关灯的点天天换，身体不知道等哪一班。定一个做得到的点，明晚还用它。跟着计划走的，就用计划里的。",
    ),
  },
};
