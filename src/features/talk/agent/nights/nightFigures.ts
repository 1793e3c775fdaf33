import { toSimplified } from "@/core/simplified";

const WHEN = "(?:几点[钟半]?|[什啥][么麼]?时[候间]|啥时)";
const HOW_LONG =
  "(?:多久|多长|好久|几[久耐]|多大(?:会|工夫)|[多好]少(?:个?(?:小时|钟头?|辰光)|分钟?|时间|辰光|(?=$|[，。？?\\s呢啊]))|几多?个(?:小时|钟头?|点)|几(?:小时|钟头|分钟))";
const HOW_OFTEN = "(?:[几多好][多少]?[次回趟遍])";
/** "Had I an hour of deep sleep?" */
const AS_LONG = "(?:[^，。\\s]{0,8}(?:小时|钟头?))?";
/** Dictation hears "water" for "sleep". */
const SLEEPS = "睡困瞓眯水";

/** What of a night somebody asks about. Where two claim the same characters, the first has them. */
const FIGURES = {
  latency: `${HOW_LONG}[^，。\\s醒]{0,4}才?(?:[睡困瞓]着|入睡|睡过去)|(?:睡着|入睡)[^，。\\s]{0,2}[花用费]了?${HOW_LONG}|入睡[快慢]`,
  wokenUp: `${WHEN}[^，。\\s${SLEEPS}躺]{0,5}(?:醒来?|起[来床]?|睁)`,
  asleep: `${WHEN}[^，。\\s醒起]{0,5}(?:[${SLEEPS}]|躺|上床|合眼|着)|熬夜|(?:入睡|睡着)的?(?:时间|时刻)(?!一共|总)`,
  awakeFor: `(?:醒着|醒了|清醒)的?(?:时长|时间)?有?${HOW_LONG}`,
  awakenings: `[醒起](?:夜|来|过来)?[了过]?${HOW_OFTEN}|${HOW_OFTEN}[^，。\\s]{0,2}[醒起]|醒没醒|醒过?来?[没吗]|[是有][不没冇][是有]有?醒|(?:夜里|半夜|昨[天晚夜])[^，。\\s你]{0,3}醒[了过]?[没吗]|夜醒|觉醒`,
  deep: `深(?:度|层)?(?:睡眠?|[层水])${AS_LONG}`,
  light: `浅(?:度|层)?睡眠?${AS_LONG}`,
  rem: "REM|快速?(?:眼动|动眼)|做梦(?:的?时间|时长|多久)",
  score: "多少分(?!钟)|几分(?!钟)|评分|得分|打分|分数",
  heartRate: "心率|心跳|脉搏",
  oxygen: "血氧",
  breathRate: "呼吸(?:率|频率|次数|几|多少)",
  snore: "打?呼噜|打?鼾|打呼",
  duration: `[${SLEEPS}](?:眠|着|够|足|到|满|得|有)*了?[^，。\\s几多好]{0,3}${HOW_LONG}|(?:够|到|有|满)[^，。\\s]{1,2}个?(?:小时|钟)|睡眠?时长`,
} as const;
export type NightFigure = keyof typeof FIGURES;

/** What a figure is called: words that ask for it, too. */
export const FIGURE_NAMES: Readonly<Record<NightFigure, string>> = {
  latency: "多久睡着",
  wokenUp: "几点醒",
  asleep: "几点睡着",
  awakeFor: "醒了多久",
  awakenings: "醒了几次",
  deep: "深睡",
  light: "浅睡",
  rem: "快速眼动",
  score: "评分",
  heartRate: "心率",
  oxygen: "血氧",
  breathRate: "呼吸次数",
  snore: "打呼",
  duration: "睡了多久",
};

const PATTERNS = (Object.entries(FIGURES) as [NightFigure, string][]).map(
  ([figure, words]) => [figure, new RegExp(words, "gi")] as const,
);

/** "When did I fall asleep, and how often did I wake?": the figures that a question names, and what else it says. */
export function takeNightFigures(question: string): { figures: NightFigure[]; rest: string } {
  let rest = toSimplified(question.normalize("NFKC"));
  const found = PATTERNS.flatMap(([figure, words]) => {
    const at = rest.search(words);
    rest = rest.replace(words, (claimed) => "，".repeat(claimed.length));
    return at < 0 ? [] : [{ figure, at }];
  });
  return { figures: found.sort((one, other) => one.at - other.at).map(({ figure }) => figure), rest };
}

/** These figures in the question's order. */
export const readNightFigures = (question: string): NightFigure[] => takeNightFigures(question).figures;
