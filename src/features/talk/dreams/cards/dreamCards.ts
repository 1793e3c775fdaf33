/*
 * Tells the conversation how to handle three kinds of dream message. For each field it gives the
 * reader that takes in the data, the words spoken above the card, the text that puts the card into
 * plain words, and a loader for the component. Loaders import on demand, so a card's code is
 * fetched when load is called and not with this table.
 */
import type { Feature } from "@/core/feature";
import { wishedFor } from "@/features/mind/ai/wishPlace";
import type { DreamInterpretSession } from "@/features/mind/dreams/interpret/types";
import { standinMissions } from "@/features/mind/dreams/proxy/standinStore";
import { readDreamRecord, readInterpretation, readLetter } from "./read";
import type { DreamRecord, StandinLetter } from "./types";

/**
 * The imports make this an augmentation: the fields are added to the existing interface rather
 * than replacing the module. Their names have to match the keys of dreamCards.
 */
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

/** The letter in one paragraph, with the wish that it answers. */
function letterContent({ missionId, title, acts, item, standinMessage }: StandinLetter): string {
  // Reads the store once without subscribing, as this runs outside a component. If the mission
  // isn't found, the line with the wish is filtered out and the title is followed directly by the
  // acts.
  const mission = standinMissions.get().find(({ id }) => id === missionId);
  return [
    `[梦境来信] ${title}`,
    mission && `替用户去：${wishedFor(mission.wish)}`,
    ...acts,
    item && `带回：${item}`,
    standinMessage && `Velmo对用户说：${standinMessage}`,
  ]
    .filter(Boolean)
    .join("\n");
}

export const dreamCards: NonNullable<Feature["messageCards"]> = {
  dreamRecord: {
    read: readDreamRecord,
    opening: recordWords,
    content: ({ text }) => `[用户的梦] ${text}`,
    load: () => import("./DreamRecordCard"),
  },
  standinReport: {
    read: readLetter,
    opening: letterWords,
    // Without the fallback, a letter that has no message would end in the word undefined.
    gist: ({ title, standinMessage }) => `[梦境来信] ${title}。${standinMessage ?? ""}`,
    content: letterContent,
    load: () => import("./LetterCard"),
  },
  dreamInterpret: {
    read: readInterpretation,
    opening: interpretWords,
    gist: ({ emotionLayer, openQuestion }) => `[梦境解译] ${emotionLayer} ${openQuestion}`,
    content: ({ dreamText, emotionLayer, imageryLayers, velmoWords, openQuestion }) =>
      [
        `[梦境解译] 用户的梦：${dreamText}`,
        emotionLayer,
        ...imageryLayers.map(({ motif, personalNote }) => `${motif}：${personalNote}`),
        velmoWords,
        openQuestion,
      ].join("\n"),
    load: () => import("./InterpretCard"),
  },
};
