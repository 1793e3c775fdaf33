import { OTHER } from "@/features/talk/safety/words/vocabulary";

/** "And you, how did you sleep last night?" */
export const isOfVelmo = (text: string): boolean =>
  /(?:^|[\s，,。！!？?])那?[你妳您](?:昨|琴|平[时時常]|早上|晚上|夜里|睡|有没有睡|一般|几点)(?!.*[我俺])/.test(text);

/** "How did my mother sleep last night?", but not "my husband says that I snore": only the user's own nights are known here. */
const SLEPT_BY_OTHERS = new RegExp(
  `(?:${OTHER}|娃|娘|爹)(?:昨|琴|前[天晚夜]|这[几两周]|最近|上[周个]|今早|夜里|晚上)[^我俺，,。]{0,8}(?:睡|瞓|醒|失眠|呼噜|打呼|打鼾|心率)(?!.*[我俺])`,
);
export const isOfOthers = (text: string): boolean => SLEPT_BY_OTHERS.test(text);

/** "The boss said, 'Is that so? Sleeping well lately?'": that was asked there, and is told here. */
const SAID_BY_OTHERS = new RegExp(
  `(?:${OTHER}|老板|领导|老师|医生|大夫)[^我俺，,。]{0,3}[说问讲](?:是吗|[哦噢哎啊])*[\\s，,：:]*(?:你|最近|昨)[^我俺，,。\\s]*$`,
);
export const isAskedByOthers = (text: string): boolean => SAID_BY_OTHERS.test(text);
