import { weighAfterKept } from "./afterKept";
import { weighAnswerWords } from "./answerWords";
import { weighDanger } from "./danger";
import { weighDenial } from "./denial";
import { weighGroans } from "./groans";
import { weighKinds } from "./kinds";
import { weighMedicine } from "./medicine";
import { weighMemory } from "./memory";
import { weighNextToNote } from "./nextToNote";
import { weighNights } from "./nights";
import { weighParts } from "./parts";
import { weighRequests } from "./requests";
import { weighSounds } from "./sounds";
import { weighTalk } from "./talk";

/**
 * Learns from labelled sentences which pieces of text speak for danger, and which for a request, and writes the tables that the
 * ears read, each from the `learnt` folder beside it: `npm run weigh`, or one of them alone: `npm run weigh requests`.
 */
const EARS = {
  danger: weighDanger,
  kinds: weighKinds,
  denial: weighDenial,
  medicine: weighMedicine,
  requests: weighRequests,
  nights: weighNights,
  sounds: weighSounds,
  memory: weighMemory,
  afterKept: weighAfterKept,
  nextToNote: weighNextToNote,
  groans: weighGroans,
  talk: weighTalk,
  // It listens with what the talk has just taught.
  atStake: async () => (await import("./atStake")).weighAtStake(),
  fates: async () => (await import("./fates")).weighFates(),
  parts: weighParts,
  answerWords: weighAnswerWords,
};

const asked = process.argv.slice(2);
for (const [name, weigh] of Object.entries(EARS)) if (!asked.length || asked.includes(name)) await weigh();
