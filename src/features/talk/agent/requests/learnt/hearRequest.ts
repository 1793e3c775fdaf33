import { FINENESS, openTable } from "@/core/learnt";
import { piecesOf } from "./pieces";
import { type HeardRequest, REQUEST_LABELS } from "./requestLabels";
import { REQUESTS } from "./weights";

/** Whoever writes more than this tells something. */
const LONGEST_REQUEST = 80;
/** How much of a long text's beginning and end is heard: they may ask to keep the dream between them. */
const END_OF_LONG = 30;
/** So sure that at most one in 200 sentences of ordinary talk (`safety/sentences.tsv`) is taken for a request. */
const LEAST_SURE = 0.48;
/** Who lies awake and asks for help is given it sooner: hardly anything else sounds so, and it harms nobody. */
const SURE_OF_HELP = 0.2;

const weigh = openTable(REQUESTS, REQUEST_LABELS);

/** How sure the words are of each request, in the order of the labels. What is left of 1 is talk. */
function weighRequests(text: string): number[] {
  const shares = weigh(piecesOf(text)).map((sum) => Math.exp(sum / FINENESS));
  const all = shares.reduce((sum, share) => sum + share, 1);
  return shares.map((share) => share / all);
}

/** What a message asks for, when no rule knows its words; null for talk, and whenever the ear is less sure than `least`. */
export function hearRequest(text: string, least?: number): HeardRequest | null {
  const isLong = text.length > LONGEST_REQUEST;
  const shares = weighRequests(isLong ? `${text.slice(0, END_OF_LONG)}，${text.slice(-END_OF_LONG)}` : text);
  const sureness = Math.max(...shares);
  const label = REQUEST_LABELS[shares.indexOf(sureness)];
  const enough = least ?? (label === "sleep_help" ? SURE_OF_HELP : LEAST_SURE);
  if (!label || sureness < enough || (isLong && label !== "dream_keep")) return null;
  return { label, sureness };
}
