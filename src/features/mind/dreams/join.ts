import type { Feature } from "@/core/feature";
import { asRecord } from "@/core/read";
import { applyStandinFromSync, getStandinForSync, standinShape } from "./proxy/standinMerge";

export const dreams: Feature = {
  domains: {
    standin: {
      collect: getStandinForSync,
      accepts: (data) => asRecord(data) !== undefined,
      shape: standinShape,
      apply: applyStandinFromSync,
    },
  },
};
