/*
 * Ties the dream stores to sync and to reset as one `Feature`. Each domain says how its data is
 * collected, what form it accepts, by which shape copies are merged and how the outcome is
 * applied. The imports without a name run for their effects, such as registering the motifs for
 * memory, so they must stay though nothing here uses them.
 */
import type { Feature } from "@/core/feature";
import { asRecord } from "@/core/read";
import { applyBottlesFromSync, bottlesShape, dreamBottles } from "./diary/bottles";
import { applyDiaryFromSync, diaryShape, dreamDiary } from "./diary/diaryStore";
import "./diary/keepPictures";
import { applyInterpretFromSync, dreamInterprets, interpretShape } from "./interpret/interpretStore";
import "./interpret/rememberedMotifs";
import { dropDreamImages } from "./pictures/pictureFiles";
import "./proxy/standinStore";
import { applyStandinFromSync, getStandinForSync, standinShape } from "./proxy/standinMerge";

export const dreams: Feature = {
  domains: {
    dream_diary: { collect: dreamDiary.load, accepts: Array.isArray, shape: diaryShape, apply: applyDiaryFromSync },
    dream_bottles: {
      collect: dreamBottles.load,
      accepts: Array.isArray,
      shape: bottlesShape,
      apply: applyBottlesFromSync,
    },
    interpret: {
      collect: dreamInterprets.load,
      // A record here, not a list; its fields are checked later, when `applyInterpretFromSync`
      // reads them.
      accepts: (data) => asRecord(data) !== undefined,
      shape: interpretShape,
      apply: applyInterpretFromSync,
    },
    standin: {
      collect: getStandinForSync,
      accepts: (data) => asRecord(data) !== undefined,
      shape: standinShape,
      apply: applyStandinFromSync,
    },
  },
  reset: { forget: dropDreamImages },
};
