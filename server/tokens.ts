/*
 * Issues and reads signed tokens in the form of a JWT, with a key that is made on first use and
 * kept in the store. Losing that record makes all earlier tokens unreadable.
 */
import { createHmac, randomBytes, timingSafeEqual } from "node:crypto";
import { serverNow } from "./clock";
import type { Store } from "./store";

export interface Subject {
  sub: string;
  type: "guest" | "user";
}

const DAY_SECONDS = 24 * 60 * 60;
const LIFE_SECONDS = { guest: 30 * DAY_SECONDS, user: 180 * DAY_SECONDS };

function secretOf(store: Store): string {
  const known = store.get<string>("secret", "token");
  if (known) return known;
  const secret = randomBytes(32).toString("base64url");
  store.set("secret", "token", secret);
  return secret;
}

const encode = (value: unknown) => Buffer.from(JSON.stringify(value)).toString("base64url");
const sign = (store: Store, text: string) => createHmac("sha256", secretOf(store)).update(text).digest("base64url");

export function issueToken(store: Store, subject: Subject, lifeSeconds = LIFE_SECONDS[subject.type]): string {
  const issued = Math.floor(serverNow(store) / 1000);
  // Lets two tokens differ even if the same subject gets them within one second.
  const nonce = randomBytes(6).toString("base64url");
  const content = `${encode({ alg: "HS256", typ: "JWT" })}.${encode({ ...subject, iat: issued, exp: issued + lifeSeconds, nonce })}`;
  return `${content}.${sign(store, content)}`;
}

export function readToken(store: Store, token: string): Subject | null {
  const [head = "", payload = "", signature = ""] = token.split(".");
  const expected = Buffer.from(sign(store, `${head}.${payload}`));
  const given = Buffer.from(signature);
  // The lengths are compared first because timingSafeEqual throws when they differ.
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) return null;
  const { sub, type, exp } = JSON.parse(Buffer.from(payload, "base64url").toString()) as Subject & { exp: number };
  // The expiry is in seconds, the clock in milliseconds. An "ended" record turns down each token
  // of that subject, however long it had left.
  if (exp * 1000 <= serverNow(store) || store.get("ended", sub)) return null;
  return { sub, type };
}
