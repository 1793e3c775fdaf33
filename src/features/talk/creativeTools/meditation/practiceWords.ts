import { toSimplified } from "@/core/simplified";
import { isMixOn } from "@/features/sound/sound";
import { NUMBER, readNumber } from "@/features/talk/agent/requests/numbers";
import { bare, goesOnWith, whole, withoutReason } from "@/features/talk/agent/requests/phrases";
import { isPageOpen } from "@/ui/pages";
import { clampMeditationDuration, DURATION_OPTIONS } from "./breathTimeline";
import type { MeditationMinutes, MeditationPlay } from "./types";

/** "Lead me through", "a few minutes of". */
const START = "(?:(?:[带陪教]|引导|带着|陪着)我|开始|换成?|来|做|试试|试一下|要|想)*";
const BIT = `(?:一?[个下次点会段组](?:儿|一下)?|\\s*${NUMBER}\\s*分钟的?|几分钟的?|半分钟的?)*`;
const LAMP = "4\\D?7\\D?8";
const PRACTICE = `(?:冥想(?:引导|练习)?(?:\\s*478)?|正念(?:冥想|练习)?|呼吸(?:练习|训练|灯)|${LAMP}\\s*(?:的?呼吸)(?:法|练习)?|身体扫描(?:练习)?|萤火走身)`;

/** The plain ways to ask for a practice. */
export const ASKS_FOR_PRACTICE = whole(
  `${START}${BIT}${PRACTICE}${BIT}`,
  `(?=[带陪教引做来开])${START}${BIT}(?:做?呼吸|深呼吸|喘[喘口]?气|${LAMP})(?:那个)?${BIT}`,
  `${START}放松(?:身体|放松)?${BIT}`,
  "(?:换一?[种个]|有没有|有)(?:什么|啥|那种|哪种)?别?的?呼吸(?:法|方法|练习)?(?:啥的|什么的|之类的)?(?:吗|没有)?",
);

/** From the toes to the head, or to where it is tense. */
const GOES_THROUGH_BODY =
  /扫描|走身|脚趾|脚尖|[头脚][^，,。]{0,3}到[^，,。]{0,2}[头脚]|(?:全身|浑身|身上|肩|脖|腰|背|骨头).*松|松.*(?:全身|肩|脖|腰|背)|一[处截段寸][^，,。]{0,3}松/;
/** The lamp knows one way to breathe, at one pace: whoever wants another one is led through his body. */
const OTHER_BREATH = /换一?[种个]别?的?呼吸|别的呼吸/;
const OTHER_PACE = /跟不上|憋不住/;
const MINUTES = new RegExp(`(${NUMBER}|半)\\s*分钟`);

function readMinutes(words: string): number | undefined {
  const [, amount] = MINUTES.exec(words) ?? [];
  return amount === "半" ? 0.5 : amount ? readNumber(amount) : undefined;
}

/** What a message chooses on the card. */
export function readPractice(message: string): { play: MeditationPlay; durationMinutes?: MeditationMinutes } {
  const words = toSimplified(message);
  const isScan = [GOES_THROUGH_BODY, OTHER_BREATH, OTHER_PACE].some((sign) => sign.test(words));
  const minutes = readMinutes(words);
  return { play: isScan ? "scan" : "lamp", ...(minutes && { durationMinutes: clampMeditationDuration(minutes) }) };
}

const SPOKEN: Record<MeditationMinutes, string> = { 3: "三", 5: "五", 8: "八" };

/** What to say when the practices aren't quite what was asked for. */
export function tellPractice(message: string): string | null {
  const words = toSimplified(message);
  if (OTHER_PACE.test(words)) return "呼吸灯只有这一个快慢。身体扫描不用数拍子，躺着跟着光走就行。";
  if (OTHER_BREATH.test(words)) return "呼吸我只会一种，吸四、停七、呼八。换成身体扫描吧，躺着就能做。";
  const minutes = readMinutes(words);
  if (!minutes || DURATION_OPTIONS.some((option) => option === minutes)) return null;
  return `有三分钟、五分钟和八分钟的，先选了${SPOKEN[clampMeditationDuration(minutes)]}分钟。想停随时能停。`;
}

const STOPS = /^(?:停|停下来?|停一下|暂停|结束|关了|关掉)$/;
const ENOUGH = /^(?:算了)?(?:我)?(?:不想?|别|不要)(?:再)?[做练弄](?:这个)?了$/;
const PACE =
  /^(?:这个|灯)?(?:太|有点)[快慢]了?(?:我)?(?:跟不上)?$|^(?:我)?(?:跟不上|憋不住)(?:那么[长久]|这么[长久]|气)?(?:短点儿?)?$/;
const SHORTER = /^(?:这个)?(?:太|有点)长了?$|^(?:(?:太|有点)长了?)?(?:换|来|做)(?:一?个)?短一?点?儿?的?$/;
const AGAIN = /^(?:刚才)?(?:那个|的)?(?:喘气|呼吸|练习)?的?再(?:来|做)一?[遍次个回]$/;
const LYING = /^(?:有没有|换|来)(?:一?个)?(?:能)?躺着做?的$/;
const OTHER = /^(?:不要这个|不是这个)?换(?:一?[个种招]|别的|个别的|个[办方]法)$/;
const LAMP_ALONE = /^(?:做|来|要|换成?)?(?:那个)?478(?:那个|的)?$/;

const NAMES_IT = new RegExp(`呼吸|喘气|练习|冥想|扫描|${LAMP}`);

/** What is said to a practice that was just offered or done. */
export const goesOnFromPractice = goesOnWith(NAMES_IT, (message, { asked, isLatest }) => {
  const words = bare(withoutReason(message));
  const isScan = readPractice(asked).play === "scan";
  const same = isScan ? "身体扫描" : "呼吸练习";
  if (ENOUGH.test(words)) return "不做练习了";
  // With rain in the room, a bare "stop" is said to the rain, unless the practice came last.
  const isLast = isPageOpen("meditation") || (isLatest && !asked.startsWith("不"));
  if (STOPS.test(words)) return isMixOn() && !isLast ? null : "不做练习了";
  if (PACE.test(words)) return isScan ? null : "跟不上，换身体扫描";
  if (SHORTER.test(words)) return `做三分钟${same}`;
  if (AGAIN.test(words)) return asked.startsWith("不") ? `做${same}` : asked;
  if (LYING.test(words)) return "做身体扫描";
  if (LAMP_ALONE.test(words)) return "做478呼吸";
  if (OTHER.test(words)) return isScan ? "做呼吸练习" : "换一种呼吸";
  return null;
});
