import { readdir } from "node:fs/promises";
import type { Page } from "playwright-core";
import { expect } from "vitest";
import type { findStores } from "@/core/storeRegistry";
import type { resetLocalAccountData } from "@/features/user/account/accountReset";
import { SYNC_DOMAINS } from "@/features/user/consent/domainTable";
import type { syncDomainOwner } from "@/features/user/sync/domains";
import type { phone } from "../simulator/phone";
import { journey } from "./journey";

const SCRIPTS = "_expo/static/js/web/";
/** Kept in the secure store alone, which the account reset leaves as it is. */
const SECRETS = ["sleep_guests_to_merge"];

interface Build {
  /** Every module that the build has defined by now. */
  modules: Map<number, { text: string; hasRun: boolean }>;
  /** Runs a module, unless it has run. */
  __r(id: number): unknown;
  /** What a module that has run offers under this name. */
  offered(name: "findStores"): typeof findStores;
  offered(name: "syncDomainOwner"): typeof syncDomainOwner;
  offered(name: "resetLocalAccountData"): typeof resetLocalAccountData;
  phone: typeof phone;
}
declare const window: Build;

/** Stands in for the build's own `__d`, through which each module is defined. */
function watchModules(): void {
  type Run = (...parts: unknown[]) => void;
  type Define = (run: Run, ...rest: [id: number, uses: number[]]) => void;
  const modules: Build["modules"] = new Map();
  let define: Define | undefined;
  const watched: Define = (run, id, uses) => {
    const module = modules.get(id) ?? { text: String(run), hasRun: false };
    modules.set(id, module);
    const watchedRun: Run = (...parts) => {
      module.hasRun = true;
      run(...parts);
    };
    define?.(watchedRun, id, uses);
  };
  Object.defineProperty(window, "__d", {
    get: () => define && watched,
    set(own: Define) {
      define = own;
    },
  });
  window.modules = modules;
  window.offered = (name: string) => {
    const ran = [...modules].filter(([, { hasRun }]) => hasRun).map(([id]) => Object(window.__r(id)));
    return ran.find((offer) => name in offer)[name];
  };
}

const findAllStores = (page: Page) =>
  page.evaluate(async () => {
    const stores = await window.offered("findStores")(() => true);
    return stores.map(({ key, follows, syncDomain }) => ({ key, follows, syncDomain }));
  });

/** Loads what is loaded at a first opening, and runs all that keeps a store. */
async function runEveryStore(page: Page): Promise<void> {
  const scripts = await readdir(new URL(`../dist/web/${SCRIPTS}`, import.meta.url));
  for (const name of scripts.filter((script) => !script.startsWith("worker"))) {
    await page.addScriptTag({ url: `/app/${SCRIPTS}${name}` });
  }
  await page.evaluate(() => {
    for (const [id, { text }] of window.modules) if (text.includes("createStored")) window.__r(id);
  });
}

/** How the keys begin of stores that are made for one device each. They are heard asking for their own keys. */
const findAccountPrefixes = (page: Page) =>
  page.evaluate(async () => {
    const prefixes: string[] = [];
    const { store } = window.phone.storage;
    const { getAllKeys } = store;
    const listener = { startsWith: (prefix: string) => void prefixes.push(prefix) };
    store.getAllKeys = async () => [listener as unknown as string];
    await window.offered("findStores")(({ follows }) => follows === "account");
    store.getAllKeys = getAllKeys;
    return prefixes;
  });

journey("runs little of itself at the start, but all that sync and account reset must find", async ({ newPhone }) => {
  const { page, context, restart } = await newPhone();
  await context.addInitScript(watchModules);
  const start = async () => {
    await restart();
    await page.getByText("同意并继续").waitFor();
  };

  await start();
  const { ran, loaded } = await page.evaluate(() => {
    const modules = [...window.modules.values()];
    const sizeOf = (some: typeof modules) => some.reduce((sum, { text }) => sum + text.length, 0);
    return { ran: sizeOf(modules.filter(({ hasRun }) => hasRun)), loaded: sizeOf(modules) };
  });
  // In characters. What a later page alone needs comes with that page, by `import()`.
  expect(ran).toBeLessThan(1_160_000);
  // The ears for danger and for ordinary talk, which every text field needs, are nearly half of it: texts that nobody reads
  // before somebody writes.
  expect(loaded).toBeLessThan(4_900_000);

  const atStart = await findAllStores(page);
  const owned = await page.evaluate((domains) => domains.filter(window.offered("syncDomainOwner")), SYNC_DOMAINS);
  expect(owned.filter((domain) => !atStart.some(({ syncDomain }) => syncDomain === domain))).toEqual([]);
  await runEveryStore(page);
  const stores = await findAllStores(page);
  const keysAtStart = atStart.map(({ key }) => key);
  expect(stores.filter(({ key, syncDomain }) => syncDomain && !keysAtStart.includes(key))).toEqual([]);

  const keysOf = (isAccounts: boolean) =>
    stores.filter(({ follows }) => (follows === "account") === isAccounts).map(({ key }) => key);
  const phones = keysOf(false).filter((key) => !SECRETS.includes(key));
  const accounts = [...keysOf(true), ...(await findAccountPrefixes(page)).map((prefix) => `${prefix}ring`)];
  // No store of these keys is opened in this run.
  await start();
  const left = await page.evaluate(
    async (keys) => {
      const { store } = window.phone.storage;
      await store.multiSet(keys.map((key) => [key, "null"]));
      const isDone = await window.offered("resetLocalAccountData")();
      const still = await store.getAllKeys();
      return isDone && keys.filter((key) => still.includes(key));
    },
    [...accounts, ...phones],
  );
  expect(left).toEqual(phones);
});

/** Others would make texts wider or narrower, and what fits here would not elsewhere. */
journey("is drawn with the project's own fonts, on every Linux machine", async ({ newPhone }) => {
  const { page, context } = await newPhone();
  await context.grantPermissions(["local-fonts"]);
  const families = await page.evaluate(async () => {
    const { queryLocalFonts } = window as unknown as { queryLocalFonts(): Promise<{ family: string }[]> };
    return [...new Set((await queryLocalFonts()).map(({ family }) => family))];
  });
  if (process.platform === "linux") expect(families).toEqual(["Noto Sans S Chinese"]);
});
