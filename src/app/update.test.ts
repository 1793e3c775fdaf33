import { execFileSync } from "node:child_process";
import { readdirSync, readFileSync, writeFileSync } from "node:fs";
import { startServer } from "@server/app";
import { type KeptPhone, packPhone, readText, unpackPhone } from "@tests/kept/disk";
import { LIVES, type Life, OTHERS } from "@tests/kept/lives";
import { openStores } from "@tests/kept/stores";
import { databaseDisk } from "@tests/kits/database";
import { CODE, type Disk } from "@tests/phones";
import { afterAll, expect, it, vi } from "vitest";
import { SET_ASIDE } from "@/core/storedState";

/**
 * What phones held under each version that people got. `KEEP=1.0.5 npx vitest run src/app/update.test.ts` adds a file of
 * that name for today's; an older one is never made anew.
 */
const KEPT = "tests/kept/";
interface Kept {
  /** When the phones were last used. */
  at: string;
  phones: Record<keyof typeof LIVES, KeptPhone>;
}

vi.mock("@/platform/database", () => import("@tests/kits/database"));
for (const method of ["warn", "info", "log"] as const) vi.spyOn(console, method).mockImplementation(() => {});
afterAll(() => void vi.useRealTimers());
const turnClock = (time: string) => vi.useFakeTimers({ now: new Date(time), toFake: ["Date"] });

it.runIf(process.env.KEEP)("keeps something of every store", async () => {
  const server = await startServer({ fixedCode: CODE });
  const kinds = new Set<string>();
  const kindOf = (key: string) => key.replace(/:.*/, "");
  async function keep(live: Life, others: object): Promise<KeptPhone> {
    turnClock("2026-06-08T10:00:00+08:00");
    const disk: Disk = new Map();
    databaseDisk.databases = new Map();
    await live(server, disk);
    turnClock("2026-06-14T22:30:00+08:00");
    const { find, keys, prefixes } = await openStores(disk);
    for (const [key, value] of Object.entries(others)) await find(key)?.change?.(() => value);
    for (const key of [...keys(), ...prefixes]) kinds.add(kindOf(key));
    return packPhone(disk, (key) => find(key) !== undefined);
  }
  const phones: Kept["phones"] = {
    guest: await keep(LIVES.guest, {}),
    user: await keep(LIVES.user, {}),
    member: await keep(LIVES.member, OTHERS),
  };
  await server.close();
  const kept = Object.values(phones).flatMap(({ texts }) => Object.values(texts).flatMap(Object.keys).map(kindOf));
  expect([...kinds].filter((kind) => !kept.includes(kind))).toEqual([]);
  const file = `${KEPT}${process.env.KEEP}.json`;
  writeFileSync(file, JSON.stringify({ at: new Date().toISOString(), phones }), { flag: "wx" });
  execFileSync("npx", ["biome", "format", "--write", file]);
});

const files = readdirSync(KEPT).filter((name) => name.endsWith(".json"));
const names = Object.keys(LIVES) as (keyof typeof LIVES)[];

it.each(files.flatMap((file) => names.map((name) => [name, file] as const)))(
  "loses nothing that a %s's phone holds from %s",
  async (name, file) => {
    const { at, phones }: Kept = JSON.parse(readFileSync(KEPT + file, "utf8"));
    turnClock(at);
    const disk = unpackPhone(phones[name]);
    const texts = [...disk.values()].flatMap((pairs) => [...pairs]);
    const { find } = await openStores(disk);
    const written: Record<string, unknown> = {};
    for (const [key] of texts) {
      const store = find(key);
      await store?.load();
      written[key] = store && JSON.parse(JSON.stringify(store.written()));
    }
    const keys = [...disk.values()].flatMap((pairs) => [...pairs.keys()]);
    expect(keys.filter((key) => key.endsWith(SET_ASIDE))).toEqual([]);
    // Where texts stand bare, a "1" looks like a number.
    const held = texts.map(([key, text]) => {
      const value = readText(text);
      return [key, typeof written[key] === "string" ? String(value) : value];
    });
    // Today's app may have written more.
    expect(written).toMatchObject(Object.fromEntries(held));

    const { loadUserFactLedger } = await import("@/features/mind/memory/facts/userFactLedger");
    const { getUserFactsSync } = await import("@/features/mind/memory/facts/ledgerState");
    await loadUserFactLedger();
    const known = getUserFactsSync().map(({ stableKey }) => stableKey);
    expect(known).toEqual(phones[name].facts?.rows.map((row) => row.stable_key) ?? []);
  },
);
