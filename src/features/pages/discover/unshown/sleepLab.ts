/*
 * Lists the creative tools named in a fixed table, in its order, joining each tool's own name and
 * description with a tag kept here.
 */
import { getCreativeTool } from "@/features/talk/creativeTools/creativeTools";

export interface SleepLabTool {
  id: string;
  name: string;
  desc: string;
  tag: string;
}

const TAGS = {
  sleep_rpg: "醒来冒险",
  dream_swap: "互送梦境",
  sleep_prophet: "趋势读梦",
  dream_musicbox: "梦成旋律",
  sleep_doppelganger: "睡后分身",
};

/** The playful tools, as far as this build has them. */
export const getSleepLabTools = (): SleepLabTool[] =>
  Object.entries(TAGS).flatMap(([id, tag]) => {
    const tool = getCreativeTool(id);
    // `flatMap` drops the empty array of an unknown id.
    return tool ? { id, name: tool.name, desc: tool.desc, tag } : [];
  });
