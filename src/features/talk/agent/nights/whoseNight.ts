import { OTHER } from "@/features/talk/safety/words/vocabulary";

/** Not "my mother", who may have slept badly, too. */
export const OF_SELF = new RegExp(`(?<![让叫问给跟对陪])(?:我|俺)(?!们?(?:这人|家|${OTHER}|娃|娘|[爷奶姥姐妹哥弟儿]))`);
export const OF_OTHERS = new RegExp(
  `(?:${OTHER}|娃|娘|[爷奶姥姐妹哥弟]|孙子|小孩|[他她它]们?|人家|别人|有人|狗|猫)[^我俺说讲问]{0,6}(?:睡|醒|失眠|呼噜|打呼|梦|深睡)`,
);

/** Words of a question about sleep; who only complains has none of them. */
export const ASKS_OF_SLEEP = new RegExp(
  [
    "[吗呢么嘛伐吧谁哪几否?？]|(.)[不没唔]\\1|(.{2})不\\2|是不是|是伐|有[没冇]|没得|没有?(?=$|[啊，, ])|[冇未不]$|[算够]不|还是",
    "多[少久长晚早大咱]|好[多久长]|怎么|怎样|咋|如何|啥|什么|甚|咩|啷个|何里|成[点样]|点[样啊]|可[曾醒是]|真的假的|阿[睡是]",
    "比|最(?!近)|平?均|合计|累[加计]|[看查瞧瞅睇数列报评]|数据|趋势|走势|情况|质量|帮我|给我|告知|精确|[得评的个]分",
    "(?:深睡|浅睡|做梦|睡眠|时[间长刻]|心率|心跳|心律|呼噜|打鼾|rem|sleep)[，, ]*(?:昨[晚夜]的?|last night)?$",
  ].join("|"),
  "iu",
);

/** "And you, how did you sleep last night?" */
export const isOfVelmo = (text: string): boolean =>
  /(?:^|[\s，,。！!？?])那?[你妳您](?:昨|琴|平[时時常]|晚上|夜里|睡)(?!.*[我俺])/.test(text);

/** "How did my mother sleep last night?", but not "my husband says that I snore": only the user's own nights are known here. */
const SLEPT_BY_OTHERS = new RegExp(
  `(?:${OTHER}|娃|娘|爹)(?:昨|琴|前[天晚夜]|这[几两周]|最近|上[周个]|今早|夜里|晚上)[^我俺，,。]{0,8}(?:睡|瞓|醒|失眠|呼噜|打呼|打鼾|心率)(?!.*[我俺])`,
);
export const isOfOthers = (text: string): boolean => SLEPT_BY_OTHERS.test(text);
