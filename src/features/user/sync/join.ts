import type { Feature } from "@/core/feature";
import { resumeMemorySync } from "./syncService";

export const sync: Feature = { onReturn: resumeMemorySync };
