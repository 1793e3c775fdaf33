/*
 * Plays one account on two phones and checks that memories and facts travel, that a deletion on
 * one phone reaches the other, and that a second account gets nothing of the first. Each start is
 * an app of its own, and the two phones meet only through the server, so each exchange needs an
 * awaited push or bootstrapSync before the next phone looks.
 */
import { type RunningServer, startServer } from "@server/app";
import { copiesOf, type Disk, startApp } from "@tests/phones";
import { afterEach, beforeEach, expect, it, vi } from "vitest";

let server: RunningServer;
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
// A new server for each test, since the exact number of copies is counted at the end.
beforeEach(async () => {
  server = await startServer({ fixedCode: "246810" });
});
afterEach(() => server.close());

async function start(disk?: Disk) {
  const app = await startApp(server, disk);
  const [memory, store, ledger, facts] = await Promise.all([
    import("@/features/mind/memory/memoryOperations"),
    import("@/features/mind/memory/memoryStore"),
    import("@/features/mind/memory/facts/ledgerState"),
    import("@/features/mind/memory/facts/userFactLedger"),
  ]);
  const texts = () => store.getMemoriesSync().map(({ text }) => text);
  const known = () => ledger.queryUserFacts().map(({ displayText }) => displayText);
  return { ...app, ...memory, ...facts, texts, known };
}
/**
 * For a phone with an empty disk; one restarted from a kept disk goes through start, without a new
 * login.
 */
async function startAs(number: string) {
  const app = await start();
  await app.logIn(number);
  await app.updatePrivacyConsent({ cloudHealthSync: true });
  return app;
}
const told = (text: string) => ({ text, kind: "fact", source: "user", salience: 0.8 }) as const;

it("brings what the companion knows to the account's other phone, and takes back what was taken back there", async () => {
  const first = await startAs("13800138000");
  const { id } = await first.addMemory(told("喝茶"));
  await first.addMemory(told("海浪"));
  await first.edit({ nickname: "小夜" });
  await first.drainFactPersistence();
  await first.pushAllDomains();

  const second = await startAs("13800138000");
  await second.bootstrapSync();
  // Both sides are sorted so that only the contents count, not their order.
  expect(second.texts().sort()).toEqual(["喝茶", "海浪"].sort());
  expect(second.known()).toEqual(expect.arrayContaining(["称呼：小夜", "喝茶"]));
  await second.deleteMemory(id);
  await second.bootstrapSync();

  // The first start still lives, and must not meddle with the disk.
  const again = await start(structuredClone(first.disk));
  await again.bootstrapSync();
  expect(again.texts()).toEqual(["海浪"]);

  // The other account logs in on the disk that still held the first one's memory, and must find
  // nothing before it adds its own.
  await again.logIn("13900139000");
  expect([again.texts(), again.known()]).toEqual([[], []]);
  await again.updatePrivacyConsent({ cloudHealthSync: true });
  await again.addMemory(told("别人的茶"));
  await again.bootstrapSync();
  const copies = copiesOf(server, "user_memory").map((copy) => JSON.stringify(copy));
  // A copy with both texts would mean that one account's memories were saved together with the
  // other's.
  expect(copies.filter((copy) => copy.includes("海浪") && copy.includes("别人的茶"))).toEqual([]);
  expect(copies).toHaveLength(2);
});
