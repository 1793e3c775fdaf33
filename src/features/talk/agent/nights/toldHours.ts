import { plainText } from "@/core/plainText";
import { getLastNightDate } from "@/features/nights/sleep/lastNight";
import { isNightMeasured } from "@/features/nights/sleep/nightMeasured";
import { hearRequest } from "../requests/learnt/hearRequest";
import { OF_TONIGHT } from "./sleepEntry";
import { readSleepTimes } from "./sleepTimes";

const CORRECTS =
  /^(?:那|就|你|请|麻烦|帮我|给我|替我|把?它)*(?:改|更正|纠正)(?:一?下|过来|回来|成这个|了|掉)*[吧呗啊呀哈]*$/;
const SLEEPS = /睡|醒|起|躺|瞓/;
/** As the tool for hours reads it. */
const HOW_TO_MEND = "昨晚的睡眠记录怎么改";

function tellsHours(text: string): boolean {
  if (!SLEEPS.test(plainText(text))) return false;
  const { bedtime, wakeTime } = readSleepTimes(text);
  return (bedtime ?? wakeTime) !== undefined;
}

/** "Note last night's sleep", or "correct that", said right after its hours were told: both in one sentence. */
export function withToldHours(text: string, told: string): string | null {
  if (!tellsHours(told) || tellsHours(text)) return null;
  const words = plainText(text);
  const corrects = CORRECTS.test(words);
  const notes = hearRequest(text)?.label === "enter_sleep" && !OF_TONIGHT.test(words);
  if (!corrects && !notes) return null;
  return corrects && isNightMeasured(getLastNightDate()) ? HOW_TO_MEND : `${told}，帮我记一下睡眠`;
}
