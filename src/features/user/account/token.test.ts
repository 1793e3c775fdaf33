/*
 * Checks which API address is accepted, what a token says of its holder, and whose scope is open.
 * The scope's state lives in the imported module and passes from one test to the next, so these
 * tests take each generation from a call instead of writing a fixed number.
 */
import { expect, it, vi } from "vitest";
import { readApiBaseUrl } from "./apiConfig";
import {
  closeSleepInsightScope,
  getPerson,
  getSleepInsightScope,
  isSleepInsightScopeCurrent,
  openSleepInsightScope,
  subscribeSleepInsightScope,
} from "./insightScope";
import { insightOwnerKey, isTokenExpired, peekTokenSubject } from "./token";

// Just one closing slash goes. Plain HTTP needs both the flag and the loopback host itself: a host
// that merely begins with localhost is refused.
it.each([
  ["", false, ""],
  ["https://api.velmo.example/", false, "https://api.velmo.example"],
  ["https://api.velmo.example//", false, "https://api.velmo.example/"],
  ["http://127.0.0.1:8787/", true, "http://127.0.0.1:8787"],
  ["http://127.0.0.1:8787", false, null],
  ["http://api.velmo.example", true, null],
  ["http://localhost.velmo.example", true, null],
  ["ftp://x", true, null],
])("takes the address %j, on this machine too: %s, as %j", (setting, allowLoopback, address) => {
  const read = () => readApiBaseUrl(setting, allowLoopback);
  if (address === null) expect(read).toThrow("生产构建仅允许使用 HTTPS API 地址");
  else expect(read()).toBe(address);
});

/**
 * Only the middle part carries meaning, since nothing here verifies the head or the signature.
 */
const tokenOf = (payload: unknown) => `head.${Buffer.from(JSON.stringify(payload)).toString("base64url")}.sign`;

// The first payload encodes to text with both - and _, and its name goes beyond ASCII, so it
// covers the swap to plain base64 and the UTF-8 decoding. An unknown type keeps its sub but yields
// no owner.
it.each([
  [tokenOf({ sub: "小夜~?>", type: "user" }), "小夜~?>", "user", "user:小夜~?>"],
  [tokenOf({ sub: "g", type: "guest" }), "g", "guest", "guest:g"],
  [tokenOf({ sub: "x", type: "admin" }), "x", null, null],
  [tokenOf({ type: "user" }), null, "user", null],
  [tokenOf([]), null, null, null],
  ["no-token", null, null, null],
  ["head.%%%.sign", null, null, null],
  [null, null, null, "local:device"],
])("reads of %s who it belongs to", (token, sub, type, owner) => {
  expect([peekTokenSubject(token), insightOwnerKey(token)]).toEqual([{ sub, type }, owner]);
});

it.each([
  [{}, false],
  [{ exp: 1300 }, true],
  [{ exp: 1301 }, false],
])("takes the token %o for expired at second 1000: %s", (payload, isExpired) => {
  vi.spyOn(Date, "now").mockReturnValueOnce(1_000_000);
  expect(isTokenExpired(tokenOf(payload))).toBe(isExpired);
});

it("opens what is on screen only for who came last, and never again as the same", () => {
  const heard = vi.fn();
  const release = subscribeSleepInsightScope(heard);
  const stale = closeSleepInsightScope();
  const current = closeSleepInsightScope();
  // The second closing has outdated this generation, so the opening is ignored.
  openSleepInsightScope("user:a", stale);
  expect(getSleepInsightScope()).toBeNull();
  openSleepInsightScope("user:a", current);
  openSleepInsightScope("user:a", current);
  const first = getSleepInsightScope();
  // Two closings and one opening make three calls; the stale and the repeated opening stay silent.
  expect([isSleepInsightScopeCurrent(first), heard.mock.calls.length]).toEqual([true, 3]);
  openSleepInsightScope("user:b", current);
  // The change to user:b has raised the generation, so this opening must name current + 1. The two
  // changes of owner add four calls.
  openSleepInsightScope("user:a", current + 1);
  expect([isSleepInsightScopeCurrent(first), heard.mock.calls.length]).toEqual([false, 7]);
  expect(getSleepInsightScope()).toEqual({ ownerKey: "user:a", generation: current + 2 });
  release();
});

it.each([
  ["local:device", "guest:g", true],
  ["guest:g", "user:a", false],
  ["local:device", "user:a", false],
  ["guest:g", "guest:h", false],
])("after %s, %s is the same person: %s", (before, after, isSame) => {
  openSleepInsightScope(before, closeSleepInsightScope());
  const person = getPerson();
  // An opening counts only with the generation in force, so it is read back here.
  openSleepInsightScope(after, getSleepInsightScope()?.generation ?? Number.NaN);
  expect([getSleepInsightScope()?.ownerKey, getPerson() === person]).toEqual([after, isSame]);
});
