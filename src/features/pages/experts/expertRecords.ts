/*
 * Turns raw server answers about experts and consultations into the shapes the pages show, and
 * ranks or trims lists of them. The two readers take an unknown value and answer undefined when a
 * required field is absent, so a caller can drop one bad entry and keep the others. Ranking
 * compares an expert's words with the user's sleep type as plain text. No state is kept between
 * calls, and lists handed in keep their order because sorting works on copies.
 */
import { asListOf, asNumber, asOneOf, asRecord, asText, type JsonRecord } from "@/core/read";
import { resolveMediaUrl } from "@/ui/mediaUrl";
import { CONSULTATION_STATUSES, type Expert, type ExpertConsultation } from "./types";

/**
 * The index comes from a hash modulo the length, so adding, removing or reordering pairs gives
 * many names another face.
 */
const FACES = [
  ["👩‍⚕️", "#6366f1"],
  ["🧠", "#0ea5e9"],
  ["🧘", "#10b981"],
  ["🫁", "#f59e0b"],
  ["💜", "#ec4899"],
  ["🌙", "#8b5cf6"],
] as const;

/** The same name always has the same face. */
function faceOf(name: string) {
  let hash = 0;
  // Math.imul and | 0 keep the hash within 32 signed bits, so a long name can't grow it past what
  // a number holds exactly.
  for (let index = 0; index < name.length; index++) hash = (Math.imul(hash, 31) + name.charCodeAt(index)) | 0;
  // The hash may be negative, hence Math.abs. For "安" it is the char code 23433, and 23433 % 6 = 3
  // picks the fourth pair. The index stays within the list, so the fallback only satisfies the
  // type.
  return FACES[Math.abs(hash) % FACES.length] ?? FACES[0];
}

export function readExpert(value: unknown): Expert | undefined {
  const remote = asRecord(value);
  const [remoteId, name] = [asText(remote?.id), asText(remote?.name)];
  // Only the id and the name are required; each other field has a fallback below.
  if (!remoteId || !name) return undefined;
  const tags = asListOf(remote?.tags, asText) ?? [];
  const serviceMethods = asListOf(remote?.serviceMethods, asText) ?? [];
  // A missing price becomes 0, and 0 is shown as "价格待定", not as free of charge. A price of 199
  // reads "¥199/次".
  const price = asNumber(remote?.priceRmb) ?? 0;
  const [emoji, avatarBg] = faceOf(name);
  return {
    remoteId,
    name,
    title: asText(remote?.title) || "Velmo认证睡眠顾问",
    emoji,
    avatarBg,
    avatarUri: resolveMediaUrl(asText(remote?.avatarUrl)),
    specialties: tags.length ? tags : serviceMethods,
    intro: asText(remote?.bio) || serviceMethods.join(" · ") || "Velmo认证专家，提供个性化睡眠改善建议。",
    serviceMethods,
    price: price > 0 ? `¥${price}/次` : "价格待定",
  };
}

/**
 * Reads a field that may go by several names: the first key whose value is neither null nor
 * undefined wins, even if it is an empty string. Numbers become text, so an id of 1 is "1";
 * nothing found gives "".
 */
const told = (record: JsonRecord | undefined, ...keys: string[]) => {
  const value = keys.map((key) => record?.[key]).find((found) => found !== null && found !== undefined);
  return value === undefined ? "" : String(value).trim();
};

/** Undefined for a record that lacks what the page needs. */
export function readConsultation(value: unknown): ExpertConsultation | undefined {
  const record = asRecord(value);
  const consultation = {
    id: told(record, "id"),
    expertId: told(record, "expertId", "expert_id"),
    question: told(record, "question"),
    preferredTime: told(record, "preferredTime", "preferred_time"),
    createdAt: told(record, "createdAt", "created_at"),
  };
  // A record without a status counts as submitted. A status outside the list, such as "pending",
  // gives undefined, and the whole record is refused.
  const status = asOneOf(told(record, "status") || "submitted", CONSULTATION_STATUSES);
  // Each field gathered in consultation is required, so a field added to that object becomes
  // required too. Optional ones belong in the object returned below.
  if (!status || Object.values(consultation).includes("")) return undefined;
  return {
    ...consultation,
    status,
    expertName: told(record, "expertName", "expert_name") || undefined,
    expertReply: told(record, "expertReply", "expert_reply") || null,
    updatedAt: told(record, "updatedAt", "updated_at") || consultation.createdAt,
  };
}

const SHOWN_REQUESTS = 3;
const newestFirst = (a: ExpertConsultation, b: ExpertConsultation) => Date.parse(b.updatedAt) - Date.parse(a.updatedAt);

/** The requests that changed last; the newest reply is always among them. */
export function requestsToShow(requests: readonly ExpertConsultation[]): ExpertConsultation[] {
  // The parameter is readonly, so a sorted copy is made.
  const sorted = requests.toSorted(newestFirst);
  const shown = sorted.slice(0, SHOWN_REQUESTS);
  const reply = sorted.find(({ expertReply }) => expertReply);
  // The newest reply takes the last place if it is too old to be shown by date. With five requests
  // of which only the oldest has a reply, the first, second and fifth are shown.
  return !reply || shown.includes(reply) ? shown : [...shown.slice(0, -1), reply];
}

/**
 * The pattern is tested on the sleep type; the words beside it are then looked for in the expert's
 * title and specialties.
 */
const KEYWORDS: readonly (readonly [RegExp, readonly string[]])[] = [
  [/浅睡|易醒/, ["易醒", "失眠"]],
  [/焦虑/, ["焦虑", "情绪"]],
  [/熬夜|作息/, ["节律", "作息"]],
  [/鼾|呼吸/, ["呼吸"]],
];

/**
 * Counts the words that suit the sleep type and stand in the expert's text. "浅睡易醒型" gives itself,
 * "易醒" and "失眠", so an expert tagged "失眠" and "易醒" scores 2. Words shorter than two characters are
 * skipped, as an empty sleep type would be found in every text.
 */
export function countHits({ title, specialties }: Expert, sleepType: string): number {
  const words = [sleepType, ...KEYWORDS.flatMap(([pattern, found]) => (pattern.test(sleepType) ? found : []))];
  const text = [title, ...specialties].join(" ");
  return words.filter((word) => word.length > 1 && text.includes(word)).length;
}

/** Who fits best comes first. */
export const sortExperts = (experts: readonly Expert[], sleepType: string): Expert[] =>
  experts.toSorted((a, b) => countHits(b, sleepType) - countHits(a, sleepType));

const MOST_MATCHES = 5;

/** Matches what experts are good at against how the user sleeps. Without a hit there is nothing to put a figure on. */
export function matchExperts(experts: readonly Expert[], sleepType: string) {
  return experts
    .map((expert) => {
      // Here the whole specialty must stand in the sleep type, the reverse of countHits. Empty
      // words are skipped because includes("") is true.
      const hits = expert.specialties.filter((word) => word && sleepType.includes(word)).length;
      // One hit gives 80, two 88, three 96, and from four on the cap of 98 holds. Without a hit
      // the score is 0, but the expert stays in the list and sorts last.
      return { expert, score: hits && Math.min(98, 72 + 8 * hits) };
    })
    .sort((a, b) => b.score - a.score)
    .slice(0, MOST_MATCHES);
}
