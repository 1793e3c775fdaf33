/*
 * Keeps accounts as "user" records in the store, keyed by id, and checks passwords against salted
 * scrypt hashes. A lookup by phone or username goes through the whole list, and an empty value
 * finds nobody.
 */
import { randomBytes, randomUUID, scryptSync, timingSafeEqual } from "node:crypto";
import type { Store } from "./store";

export interface User {
  id: string;
  phone?: string;
  username?: string;
  /** Salt and hash. */
  password?: string;
  nickname: string;
  createdAt: string;
  banned?: boolean;
}

export const findUser = (store: Store, field: "phone" | "username", value: string): User | undefined =>
  value ? store.list<User>("user").find(({ value: user }) => user[field] === value)?.value : undefined;

export function saveUser(store: Store, fields: Partial<User>): User {
  // The given fields win over the defaults, so passing a known id replaces that whole record.
  const user: User = { id: randomUUID(), nickname: "", createdAt: new Date().toISOString(), ...fields };
  store.set("user", user.id, user);
  return user;
}

const hash = (password: string, salt: string) => scryptSync(password, salt, 32);

export function hashPassword(password: string): string {
  const salt = randomBytes(16).toString("hex");
  return `${salt}:${hash(password, salt).toString("hex")}`;
}

export function isPassword(user: User, password: string): boolean {
  const [salt = "", known = ""] = user.password?.split(":") ?? [];
  // A user without a password matches nothing.
  return known !== "" && timingSafeEqual(hash(password, salt), Buffer.from(known, "hex"));
}
