import { createId } from "@/core/ids";
import { asListOf, asOneOf, asRecord, asText } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import type { PickedImage } from "@/features/play/social/posts/uploadImages";
import type { PublishType } from "@/features/talk/intents";
import { kv } from "@/platform/kv";
import { PUBLISH_TYPES } from "./options";

export interface DraftPhoto extends PickedImage {
  /** The server's name for the photo, once it has it. */
  reference?: string;
}

/** A post that is being written. */
export interface PublishDraft {
  id: string;
  publishType: PublishType;
  publishText: string;
  selectedPhotos: readonly DraftPhoto[];
  publishMood: string | null;
  /** Hours, as typed. */
  sleepDuration: string;
  sleepScoreInput: string;
  /** The night whose story it tells. */
  nightDate?: string;
  /** The user has wanted to publish it, and so it outlives its sheet, the login and the app. */
  isKept?: true;
}

interface Drafts {
  open: PublishDraft;
  /** Kept drafts that another draft took the place of. */
  aside: readonly PublishDraft[];
}

const newDraft = (): PublishDraft => ({
  id: createId("draft"),
  publishType: "mood",
  publishText: "",
  selectedPhotos: [],
  publishMood: null,
  sleepDuration: "",
  sleepScoreInput: "",
});

const isBlank = ({ publishText, selectedPhotos }: PublishDraft) => !publishText.trim() && !selectedPhotos.length;
const keptOf = ({ open, aside }: Drafts) => (open.isKept && !isBlank(open) ? [open, ...aside] : aside);
const first = ([open = newDraft(), ...aside]: readonly PublishDraft[]): Drafts => ({ open, aside });

function readPhoto(value: unknown): DraftPhoto | undefined {
  const { uri, mimeType, reference } = asRecord(value) ?? {};
  if (typeof uri !== "string") return undefined;
  return {
    uri,
    ...(asText(mimeType) && { mimeType: String(mimeType) }),
    ...(asText(reference) && { reference: String(reference) }),
  };
}

function readDraft(value: unknown): PublishDraft | undefined {
  const stored = asRecord(value);
  const [publishText, selectedPhotos] = [asText(stored?.publishText), asListOf(stored?.selectedPhotos, readPhoto)];
  if (!stored || publishText === undefined || !selectedPhotos) return undefined;
  const { id, publishType, publishMood, sleepDuration, sleepScoreInput, nightDate } = stored;
  return {
    id: asText(id) ?? createId("draft"),
    publishType:
      asOneOf(
        publishType,
        PUBLISH_TYPES.map(({ key }) => key),
      ) ?? "mood",
    publishText,
    selectedPhotos,
    publishMood: asText(publishMood) ?? null,
    sleepDuration: asText(sleepDuration) ?? "",
    sleepScoreInput: asText(sleepScoreInput) ?? "",
    ...(asText(nightDate) && { nightDate: String(nightDate) }),
    isKept: true,
  };
}

export const drafts = createStoredState<Drafts>({
  key: "@velmo_discover_drafts",
  storage: kv,
  follows: "account",
  empty: () => first([]),
  decode(stored) {
    const kept = asListOf(stored, readDraft);
    return kept && first(kept);
  },
  encode: keptOf,
});

/** What is typed is only shown; what is kept is written. */
const change = (update: (drafts: Drafts) => Drafts, waits = false) => void drafts.change(update, { waits });

export const changeDraft = (patch: Partial<PublishDraft>): void =>
  change(({ open, aside }) => ({ open: { ...open, ...patch }, aside }), true);

/** The phone may end an app that was left. */
export const keepDrafts = (): void => change((held) => held);

/** Begins another draft; the open one makes room. */
export const startDraft = (patch: Partial<PublishDraft>): void =>
  change((held) => ({ open: { ...newDraft(), ...patch }, aside: keptOf(held) }));

/** Leaves the draft whose sheet is closed. */
export const leaveDraft = (): void => change((held) => first(keptOf(held)));

export const changeKept = (id: string, patch: Partial<PublishDraft>): void =>
  change(({ open, aside }) => {
    const patched = (draft: PublishDraft) => (draft.id === id ? { ...draft, ...patch } : draft);
    return { open: patched(open), aside: aside.map(patched) };
  });

/** Drops a draft that is published. */
export const endDraft = (id: string): void =>
  change((held) => first([held.open, ...held.aside].filter((draft) => draft.id !== id)));
