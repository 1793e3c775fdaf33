/*
 * Gathers the dream tools and cards into one feature. `remark` exports nothing: importing it is
 * what subscribes it to newly recorded dreams, so that bare import has to stay.
 */
import type { Feature } from "@/core/feature";
import { dreamCards } from "./cards/dreamCards";
import { dreamArchive, dreamSeries } from "./diaryTools";
import { dreamChangeTool } from "./dreamChangeTool";
import { dreamRecorder } from "./dreamRecorder";
import { dreamRecordTool } from "./dreamRecordTool";
import { interpretTool } from "./interpretTool";
import "./remark";
import { standinTool } from "./standinTool";

export const dreamTalk: Feature = {
  tools: [dreamRecordTool, dreamChangeTool],
  creativeTools: [interpretTool, standinTool, dreamRecorder, dreamSeries, dreamArchive],
  messageCards: dreamCards,
};
