import { createPlacedList } from "@/core/placedRecords";
import { wordings } from "@/features/talk/agent/requests/plainRequest";
import { explicitRequestClauses } from "@/features/talk/agent/requests/requestClauses";
import { meditation } from "./meditation/meditationTool";
import { bedtimeRitual } from "./tools/bedtimeRitual";
import { dreamMusicbox } from "./tools/dreamMusicbox";
import { dreamPainter } from "./tools/dreamPainter";
import { dreamSwap } from "./tools/dreamSwap";
import { reverseAlarm } from "./tools/reverseAlarm";
import { rolePlay } from "./tools/rolePlay";
import { sleepDoppelganger } from "./tools/sleepDoppelganger";
import { sleepProphet } from "./tools/sleepProphet";
import { sleepRpg } from "./tools/sleepRpg";
import type { CreativeTool, ToolWords } from "./toolTypes";

/** The tools in the order in which they are offered, and in which a request is held against them. */
const tools = createPlacedList<CreativeTool>(() => [
  meditation,
  dreamPainter,
  rolePlay,
  sleepRpg,
  dreamSwap,
  sleepProphet,
  bedtimeRitual,
  dreamMusicbox,
  sleepDoppelganger,
  reverseAlarm,
]);

/** Takes in the tools of the features above this one, at the start of the app. */
export const registerCreativeTools = tools.add;

declare module "@/core/feature" {
  interface Feature {
    /** What opens as a card in the conversation. */
    creativeTools?: readonly CreativeTool[];
  }
}

/** Every place that offers a tool asks for one of these. */
export const creativeTools = tools.read;
export const getCreativeTool = (id = ""): CreativeTool | undefined => creativeTools().find((tool) => tool.id === id);
export const isToolAvailable = (id: string): boolean => getCreativeTool(id) !== undefined;

const OPENING_VERB = /^(?:打开|启动|进入|开始|使用|我要)\s*/;

/** Whether a lower-cased clause asks for the tool; its trigger phrases count only after an opening verb. */
function isExplicitCreativeToolRequest(clause: string, { name, triggers, plainly }: ToolWords): boolean {
  const ways = wordings(clause);
  const phrases = [name, ...triggers].map((phrase) => phrase.toLowerCase());
  if (ways.some((words) => words === phrases[0] || plainly?.test(words))) return true;
  const request = ways.at(-1) ?? "";
  const object = request.replace(OPENING_VERB, "");
  return object !== request && phrases.includes(object);
}

/** The tool that a message plainly asks for; talk about its matter is no request. */
export function detectToolTrigger(text: string): string | null {
  for (const clause of explicitRequestClauses(text.toLowerCase())) {
    const tool = creativeTools().find((entry) => isExplicitCreativeToolRequest(clause, entry));
    if (tool) return tool.id;
  }
  return null;
}
