import { randomBytes, randomUUID, scryptSync, timingSafeEqual } from "node:crypto";
import { removeHealthData } from "./cbti/programme";
import { removeSocialData } from "./social/remove";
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
  return known !== "" && timingSafeEqual(hash(password, salt), Buffer.from(known, "hex"));
}

/** Removes the account with all that it owns; its tokens are worth nothing from now on. */
export function removeUser(store: Store, id: string): void {
  for (const kind of ["domain", "push", "expertRequest"]) store.removeAll(kind, `user:${id}:`);
  for (const kind of ["claim", "tasks", "earned", "gardenVisits", "gardenHelp", "classCheckIn", "labExperiment"])
    store.removeAll(kind, `${id}:`);
  store.removeAll("answered", `${id}:`);
  for (const kind of ["energy", "ledger", "orders", "cbti", "cbtiWake", "garden", "neighbours", "user"])
    store.remove(kind, id);
  removeHealthData(store, id);
  removeSocialData(store, id);
  // His beds may be bound by others.
  for (const { key, value } of store.list<{ owner?: string }>("bed")) {
    if (value.owner === id) store.set("bed", key, { ...value, owner: undefined });
  }
  store.set("ended", id, true);
}
