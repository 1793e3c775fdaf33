import { toSimplified } from "@/core/simplified";
import { getMemoriesSync } from "@/features/mind/memory/memoryState";

const ALLERGIC = /对([^，,。；;\s]{1,16}?)(?:都|很|严重|有点)?过敏/g;

/** What the user had Velmo remember to be allergic to. */
export const keptAllergies = (): string[] =>
  getMemoriesSync()
    .filter(({ source }) => source === "user")
    .flatMap(({ text }) => [...toSimplified(text).matchAll(ALLERGIC)])
    .flatMap(([, matter = ""]) => matter.split(/[和跟与、及]/))
    .filter(Boolean);
