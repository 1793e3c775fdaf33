import type { ComponentRef, ComponentType, Ref } from "react";
import type { View } from "react-native";
import type { Feature } from "@/core/feature";
import { createLateViews, useLateView } from "@/core/lateViews";
import type { JsonRecord } from "@/core/read";

/**
 * What features add to a message, under the names that stored conversations know. Each declares its fields beside its
 * `messageCards`: `declare module "@/features/talk/cards/messageCards" { interface MessageFields { recipe?: Recipe } }`.
 */
// biome-ignore lint/suspicious/noEmptyInterface: the features fill it
export interface MessageFields {}

export interface MessageCardProps<Card> {
  card: Card;
  /** The message that carries the card. */
  message: MessageFields & { id?: string };
  /** For the part of the card that must stay in view while nothing was said since. */
  newestRef?: Ref<ComponentRef<typeof View>>;
  onSendChip: (text: string) => void;
}

/** What a feature's field shows below Velmo's words. */
export interface MessageCard<Card> {
  /** Strict: it comes from older apps and other phones. Undefined for what can't be shown. */
  read: (stored: unknown) => Card | undefined;
  /** What Velmo's bubble says above a card that tells the rest; without it, the whole text of the message. */
  opening?: (card: Card) => string;
  /** What was said, in brief, for the AI that finds out how to reply; without it, the text of the message. */
  gist?: (card: Card) => string;
  /** What stands on the card and not in the text of the message, for the AI that replies. */
  content?: (card: Card) => string;
  load: () => Promise<{ default: ComponentType<MessageCardProps<Card>> }>;
}

declare module "@/core/feature" {
  interface Feature {
    /** The feature's cards, by the field of the message that holds the card. */
    messageCards?: { [Field in keyof MessageFields]?: MessageCard<NonNullable<MessageFields[Field]>> };
  }
}

type AnyCard = MessageCard<unknown>;
const kinds = new Map<string, AnyCard>();
const views = createLateViews<{ default: ComponentType<MessageCardProps<unknown>> }>("cards");

export function registerMessageCards(cards: NonNullable<Feature["messageCards"]>): void {
  for (const [field, card] of Object.entries(cards)) kinds.set(field, card as AnyCard);
}

/** The cards of a stored message, ready to be drawn. Fields that no feature of this build knows stay as they are. */
export function readCards(stored: JsonRecord): JsonRecord {
  const known = [...kinds].filter(([field]) => stored[field] !== undefined);
  return Object.fromEntries(known.map(([field, { read }]) => [field, read(stored[field])]));
}

export interface CarriedCard {
  field: string;
  card: unknown;
}

export function cardsOf(message: MessageFields): CarriedCard[] {
  const fields = message as JsonRecord;
  return [...kinds.keys()].flatMap((field) => (fields[field] === undefined ? [] : { field, card: fields[field] }));
}

/** The words of the first card that has any of this kind. */
function wordsOf(message: MessageFields, kind: "opening" | "gist" | "content"): string | undefined {
  const [words] = cardsOf(message).flatMap(({ field, card }) => kinds.get(field)?.[kind]?.(card) ?? []);
  return words;
}
export const cardOpening = (message: MessageFields): string | undefined => wordsOf(message, "opening");
export const cardGist = (message: MessageFields): string | undefined => wordsOf(message, "gist");
export const cardContent = (message: MessageFields): string | undefined => wordsOf(message, "content");

const fetchView = (field: string) => (kinds.get(field) as AnyCard).load();

/** Before a conversation is shown: a card that comes later would push it about. */
export async function loadCardViews(messages: readonly MessageFields[]): Promise<void> {
  const fields = new Set(messages.flatMap(cardsOf).map(({ field }) => field));
  await Promise.all([...fields].map((field) => views.load(field, () => fetchView(field))));
}

export const useCardView = (field: string): ComponentType<MessageCardProps<unknown>> | undefined =>
  useLateView(views, field, () => fetchView(field))?.default;
