import type { LivingApp } from "./lossPhone";

export type Random = () => number;
export const pick = <T>(random: Random, list: readonly T[]): T => list[Math.floor(random() * list.length)] as T;

/** What a user sees: each thing by name, as a text. */
export type Seen = Readonly<Record<string, string | undefined>>;

export const OWNERS = ["first", "second"] as const;
/** One of the account's two phones. */
export type Owner = (typeof OWNERS)[number];

export interface Deed {
  /** The one thing that the deed changes. What the other phone never hears of has the phone's name before it. */
  name: string;
  /** What the thing then reads; nothing when it is gone. */
  value: string | undefined;
  /** What else may come of the deed, and is promised to nobody. */
  besides?: Pick<Deed, "name" | "value">[];
  /** How far a removal reaches: a device leaves only the phone that removed it, a memory leaves all for good. */
  removes?: "here" | "everywhere";
  /** The thing lies under the user's name: shown while she is in, and kept while somebody else has the phone. */
  waits?: true;
  /** Things that may go along with this one: all whose names begin so. */
  takes?: string;
  /** Answers false or null, or fails, when the user is told that it was not saved. */
  run(app: LivingApp): Promise<unknown>;
}

/** Makes up a deed; nothing when there is no thing yet that it could change. */
export type Plan = (count: number, random: Random, seen: Seen, owner: Owner) => Deed | undefined;

export const ANNA = "13800138000";
export const BEN = "13900139000";
export const CODE = "246810";

export async function logIn(app: LivingApp, number: string): Promise<boolean> {
  await app.requestLoginSmsCode(number);
  return (await app.loginWithPhoneSms(number, CODE)).ok;
}

export const anyId = (kind: string, random: Random, seen: Seen): string | undefined =>
  pick(
    random,
    Object.keys(seen).filter((name) => name.startsWith(`${kind} `)),
  )?.slice(kind.length + 1);

/** A failure of which the user hears nothing is none to him: he takes the thing for saved. */
export async function isCalledSaved(deed: Deed, app: LivingApp): Promise<boolean> {
  const heard = app.notices.length;
  const answer = await deed.run(app).catch(() => false);
  return answer !== false && answer !== null && app.notices.length === heard;
}
