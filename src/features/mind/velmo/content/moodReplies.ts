/** What a message plainly tells of; whatever isn't plain gets words that fit everything. */
export type Mood = "glad" | "tired" | "annoyed" | "sad";

export const moodReplies: Readonly<Record<Mood, readonly string[]>> = {
  glad: [
    "这可是好事。再讲一遍，我爱听。",
    "真好。枕头也听见了。",
    "好消息。今晚的灯归你挑。",
    "哎，真好。快说说，怎么来的。",
    "听着就高兴。别的事明天再说。",
  ],
  tired: [
    "够累的。先找个地方坐下，什么都不用干。",
    "那先歇着。我不说话也行。",
    "辛苦了。喝口水，剩下的先放着。",
    "听着就累。鞋脱了，脚先下班。",
    "累了就歇着，话留着明天说也行。我在这儿。",
  ],
  annoyed: [
    "是够烦的。骂两句也行，我不外传。",
    "搁谁都得烦一会儿。你说，我听着。",
    "这是挺气人的。接着说，不用顾着谁。",
    "嗯，是烦。给枕头一拳吧，它不记仇。",
  ],
  sad: [
    "嗯，这不好受。我在这儿，不催你。",
    "想哭就哭，不用忍着。",
    "难受就难受着，不用装没事。我在。",
    "听见了。这样的时候，不说话也行。",
  ],
};

/** For who asks or orders something that nobody understood. Some name what can be had without a network. */
export const notUnderstoodReplies: readonly string[] = [
  "这句我没听明白，这会儿也没连上网。换个说法试试。",
  "没连上网，我只懂几样。放棕噪、讲故事、带你做呼吸，都行。",
  "这个没做成，我没听懂。说短一点，比如「放棕噪」。",
  "没听懂，不是不理你。昨晚睡得怎么样，倒是现在就能看。",
];
/** For who asks what only the AI could tell. */
export const notKnownReplies: readonly string[] = [
  "这个得连上网才答得了。等会儿再问我一次。",
  "没连上网，这个我答不准，就不瞎说了。",
  "这题我一个人做不出来，网络那头还没回话。",
  "答不上来。没网的时候，我会放棕噪、讲故事、看昨晚睡得怎样。",
];

export const ABILITIES = "放棕噪、讲故事、带你做呼吸、看昨晚睡得怎样，这些没网也行。光想说说话，也行。";
/** For who asks whether she is there. */
export const THERE: readonly string[] = ["在呢。不说话也行。", "在。没连上网，话少一点，人没走。"];
