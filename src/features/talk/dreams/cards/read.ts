/*
 * Turns stored data of unknown shape into the letters, dream records and interpretations that the
 * cards show. Each reader first checks the few fields its card can't do without and answers
 * undefined if one is missing or blank; the rest is read field by field, so one bad value doesn't
 * cost the whole card. New letters take the same path, since toLetter passes a report through
 * readLetter.
 */
import { asFlag, asListOf, asNumberFrom, asOneOf, asRecord, asText, type JsonRecord } from "@/core/read";
import type { DreamInterpretSession } from "@/features/mind/dreams/interpret/types";
import type { StandinReport, StandinSource } from "@/features/mind/dreams/proxy/types";
import type { DreamRecord, StandinLetter } from "./types";

const SOURCES: readonly StandinSource[] = ["user", "continuation", "autonomous", "completion", "lazy_bed", "story"];
const MOST_ENERGY = 100;
/**
 * A number outside 0 to 100 is read as undefined, not moved to the nearest bound.
 */
const readEnergy = asNumberFrom(0, MOST_ENERGY);

/** A text that says something. */
const words = (value: unknown): string | undefined => asText(value)?.trim() || undefined;
/**
 * Items without words fall out and the later ones move up, so this is not for lists that are
 * matched by index.
 */
const wordList = (value: unknown): string[] => asListOf(value, words) ?? [];
/** Captions go by their place: an empty one stays. */
const textList = (value: unknown): string[] => asListOf(value, (item) => asText(item) ?? "") ?? [];

/**
 * A choice needs both ways: with one of them missing or blank there is none to offer.
 */
function readBranches(value: unknown): StandinLetter["branchChoices"] {
  const a = words(asRecord(value)?.a);
  const b = words(asRecord(value)?.b);
  return a && b ? { a, b } : undefined;
}

function readFabrication(value: unknown): StandinLetter["fabrication"] {
  const stored = asRecord(value);
  const detail = words(stored?.detail);
  // Without its detail there is nothing to ask about. The answer may be missing, which leaves the
  // question open.
  return detail ? { detail, accepted: asFlag(stored?.accepted) } : undefined;
}

const readSaid = (letter: JsonRecord) => ({
  standinMessage: words(letter.standinMessage),
  mood: words(letter.mood),
  contrastNote: words(letter.contrastNote),
  bedtimeClosing: words(letter.bedtimeClosing),
  deepSleepBonus: words(letter.deepSleepBonus),
  dreamDebtNote: words(letter.dreamDebtNote),
  personaArcBeat: words(letter.personaArcBeat),
  seasonTag: words(letter.seasonTag),
});

/**
 * An item that is empty stays an empty text here, unlike the fields read by words(), where blank
 * and missing both become undefined.
 */
const readBrought = (letter: JsonRecord) => ({
  item: asText(letter.item)?.trim(),
  keepsakeId: words(letter.keepsakeId),
  energyEarned: readEnergy(letter.energyEarned),
  gardenSeedId: words(letter.gardenSeedId),
  gardenSeedName: words(letter.gardenSeedName),
});

export function readLetter(stored: unknown): StandinLetter | undefined {
  const letter = asRecord(stored);
  const reportId = words(letter?.reportId);
  const title = words(letter?.title);
  // The id finds the letter again in its store and the title heads the card; everything below may
  // be missing.
  if (!letter || !reportId || !title) return undefined;
  return {
    reportId,
    title,
    missionId: words(letter.missionId),
    linkedDreamId: words(letter.linkedDreamId),
    acts: wordList(letter.acts),
    keywords: wordList(letter.keywords),
    imageUris: textList(letter.imageUris),
    panelCaptions: textList(letter.panelCaptions),
    ...readSaid(letter),
    ...readBrought(letter),
    isRareEvent: asFlag(letter.isRareEvent),
    isAutonomous: asFlag(letter.isAutonomous),
    source: asOneOf(letter.source, SOURCES),
    branchChoices: readBranches(letter.branchChoices),
    fabrication: readFabrication(letter.fabrication),
  };
}

/**
 * The copy of a letter for the conversation. Drawn pictures stay with the letter itself: as texts they would fill the
 * chat's store.
 */
export function toLetter({ id, ...report }: StandinReport): StandinLetter {
  // One drawn picture is enough to leave out the whole list: a file next to a "data:" uri goes
  // too. An empty list counts as kept.
  const isKept = report.imageUris.every((uri) => !uri.startsWith("data:"));
  // The report's id becomes reportId. The cast holds as long as id and title aren't blank, for
  // readLetter needs both. The empty list must be spread last to replace the uris just read.
  return { ...(readLetter({ ...report, reportId: id }) as StandinLetter), ...(!isKept && { imageUris: [] }) };
}

export function readDreamRecord(stored: unknown): DreamRecord | undefined {
  const record = asRecord(stored);
  const text = words(record?.text);
  if (!record || !text) return undefined;
  return {
    text,
    mood: words(record.mood) ?? "",
    imageUris: textList(record.imageUris),
    panelCaptions: textList(record.panelCaptions),
    entryId: words(record.entryId),
  };
}

/**
 * An image without its motif gives undefined and so drops out of the list.
 */
function readImagery(value: unknown) {
  const imagery = asRecord(value);
  const motif = words(imagery?.motif);
  return motif ? { motif, personalNote: words(imagery?.personalNote) ?? "" } : undefined;
}

/** Reads an interpretation: its three layers must be there, all else may be missing. */
export function readInterpretation(stored: unknown): DreamInterpretSession | undefined {
  const session = asRecord(stored);
  const id = words(session?.id);
  const emotionLayer = words(session?.emotionLayer);
  const openQuestion = words(session?.openQuestion);
  if (!session || !id || !emotionLayer || !openQuestion) return undefined;
  // Fields that the type wants as texts become "" when missing; bottleEcho and userGuess may stay
  // undefined.
  const text = (field: string) => words(session[field]) ?? "";
  return {
    id,
    emotionLayer,
    openQuestion,
    imageryLayers: asListOf(session.imageryLayers, readImagery) ?? [],
    velmoWords: text("velmoWords"),
    velmoGuess: text("velmoGuess"),
    guessReveal: text("guessReveal"),
    prophecy: text("prophecy"),
    standinWish: text("standinWish"),
    hookItem: text("hookItem"),
    dreamWeatherLabel: text("dreamWeatherLabel"),
    bottleEcho: words(session.bottleEcho),
    dreamText: text("dreamText"),
    mood: text("mood"),
    userGuess: words(session.userGuess),
    createdAt: text("createdAt"),
    localImageKeys: wordList(session.localImageKeys),
    isIncomplete: session.isIncomplete === true,
    dispatched: asFlag(session.dispatched),
    savedToDiary: asFlag(session.savedToDiary),
  };
}
