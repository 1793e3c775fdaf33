import type { Feature } from "@/core/feature";
import type { DreamInterpretSession } from "@/features/mind/dreams/interpret/types";
import { readDreamRecord, readInterpretation, readLetter } from "./read";
import type { DreamRecord, StandinLetter } from "./types";

declare module "@/features/talk/cards/messageCards" {
  interface MessageFields {
    dreamRecord?: DreamRecord;
    standinReport?: StandinLetter;
    dreamInterpret?: DreamInterpretSession;
  }
}

/** What Velmo says above each card: the text of the message that brings it. */
export const letterWords = ({ isAutonomous, source }: StandinLetter): string =>
  isAutonomous || source === "lazy_bed"
    ? "Velmo自己续了一集梦——你没吩咐，她替你接着走了下去。"
    : "Velmo回来了，梦境来信和插画都在这里～";
export const recordWords = ({ imageUris }: DreamRecord): string =>
  imageUris.length ? "梦帮你记进日记了，插画也画好了～" : "梦帮你记进日记了～";
export const interpretWords = (): string => "我帮你拆开了这个梦。可以一层一层慢慢读。";

export const dreamCards: NonNullable<Feature["messageCards"]> = {
  dreamRecord: { read: readDreamRecord, opening: recordWords, load: () => import("./DreamRecordCard") },
  standinReport: {
    read: readLetter,
    opening: letterWords,
    gist: ({ title, standinMessage }) => `[梦境来信] ${title}。${standinMessage ?? ""}`,
    load: () => import("./LetterCard"),
  },
  dreamInterpret: {
    read: readInterpretation,
    opening: interpretWords,
    gist: ({ emotionLayer, openQuestion }) => `[梦境解译] ${emotionLayer} ${openQuestion}`,
    load: () => import("./InterpretCard"),
  },
};
