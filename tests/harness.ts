import { mkdir, readFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { extname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { type Browser, type BrowserContext, chromium, type Page } from "playwright-core";
import { type RunningServer, type ServerOptions, startServer } from "../server/app";
import { setServerClock } from "../server/clock";
import { findBrowser } from "./browser";
import { pressLikePeople } from "./presses";

/** The address that the tested build was made with; each run puts its own server in its place. */
const BUILT_FOR = "http://127.0.0.1:4390";
const BUILD = fileURLToPath(new URL("../dist/web/", import.meta.url));
const TYPES: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript",
  ".png": "image/png",
  ".ttf": "font/ttf",
  ".wasm": "application/wasm",
  ".ico": "image/x-icon",
};
/** The app's SQLite needs shared memory, which a browser gives only to a page that asks for these. */
const ISOLATED = { "Cross-Origin-Embedder-Policy": "credentialless", "Cross-Origin-Opener-Policy": "same-origin" };
const PICTURES = join(tmpdir(), "velmo-journeys");
/** Generous: a busy machine must not turn a journey red. */
const PATIENCE_MS = 40_000;
const FIRST_START_MS = 60_000;
export const CODE = "246810";
export const SIZES = { normal: { width: 390, height: 844 }, small: { width: 360, height: 640 } };

/** Serves the browser build, with the address of this run's server in it. */
async function serveApp(serverUrl: string) {
  const site = createServer(async (request, response) => {
    const path = new URL(request.url ?? "/", "http://local").pathname.replace(/^\/app/, "");
    const isFile = extname(path) !== "";
    const file = await readFile(join(BUILD, isFile ? path : "index.html")).catch(() => null);
    if (!file) return response.writeHead(404).end();
    const type = TYPES[extname(path)] ?? TYPES[".html"];
    response.writeHead(200, {
      ...ISOLATED,
      "Content-Type": type,
      ...(isFile && { "Cache-Control": "max-age=31536000" }),
    });
    response.end(extname(path) === ".js" ? file.toString().replaceAll(BUILT_FOR, serverUrl) : file);
  });
  await new Promise<void>((resolve) => site.listen(0, "127.0.0.1", resolve));
  return { url: `http://127.0.0.1:${(site.address() as AddressInfo).port}/app`, close: () => site.close() };
}

/** Read once: a journey that runs over midnight would skip a day. */
const TODAY = new Date().toLocaleDateString("sv", { timeZone: "Asia/Shanghai" });

/** A time of the phone's clock, some days from today. */
export const timeOf = (clock: string, days = 0): Date =>
  new Date(Date.parse(`${TODAY}T${clock}:00+08:00`) + days * 24 * 60 * 60 * 1000);

export interface Phone {
  page: Page;
  context: BrowserContext;
  /** Cuts the phone from the server, or joins them again; the app itself stands on the phone. */
  setOffline(isOffline: boolean): Promise<void>;
  /** The phone lies untouched until this time, and the app is started anew. */
  wakeAt(time: Date): Promise<void>;
  /** Ends the app at once and starts it again, as a phone does. */
  restart(): Promise<void>;
}

export interface World {
  server: RunningServer;
  /** A phone that has never seen the app; its data outlives a restart. */
  newPhone(size?: { width: number; height: number }, timezoneId?: string): Promise<Phone>;
  /** Puts what each phone shows into a file, and answers their names. */
  photograph(name: string): Promise<string[]>;
  /** The words on each phone, what lies on top last: a picture doesn't outlive the machine that took it. */
  readScreens(): Promise<string[]>;
  close(): Promise<void>;
}

let browser: Promise<Browser> | undefined;

async function launchBrowser(): Promise<Browser> {
  const { args, ...found } = await findBrowser();
  return chromium.launch({
    ...found,
    args: [...args, "--use-fake-device-for-media-stream", "--use-fake-ui-for-media-stream"],
  });
}

/** One for all worlds of this process. A start that failed isn't kept: the next world tries again. */
function openBrowser(): Promise<Browser> {
  browser ??= launchBrowser().catch((failure) => {
    browser = undefined;
    throw failure;
  });
  return browser;
}

interface WorldOptions extends ServerOptions {
  /** What the new phones' clocks show; the real time without it, and then they can't be set. */
  phoneTime?: Date;
}

export async function openWorld({ phoneTime, ...options }: WorldOptions = {}): Promise<World> {
  const opened = await openBrowser();
  const server = await startServer({ fixedCode: CODE, ...options });
  if (phoneTime) setServerClock(server.store, phoneTime);
  const site = await serveApp(server.url);
  const contexts: BrowserContext[] = [];
  const openPages = () => contexts.flatMap((context) => context.pages());
  return {
    server,
    async newPhone(size = SIZES.normal, timezoneId = "Asia/Shanghai") {
      const context = await opened.newContext({
        viewport: size,
        locale: "zh-CN",
        timezoneId,
      });
      contexts.push(context);
      // The engine of the phones doesn't know it.
      await context.addInitScript("delete Array.prototype.toSorted");
      context.setDefaultTimeout(PATIENCE_MS);
      const page = await context.newPage();
      await pressLikePeople(page);
      page.on("pageerror", (failure) => console.error("[page]", failure));
      if (phoneTime) await page.clock.install({ time: phoneTime });
      // A new user is asked once how to begin his first evening with Velmo.
      await page.addLocatorHandler(page.getByRole("button", { name: "随便聊聊" }), (justTalk) => justTalk.click());
      // A user is told where his nights are kept: at a login, or once he has the first.
      const whereNightsAre = page.getByRole("alertdialog", { name: "睡眠记录没有存到云端" });
      await page.addLocatorHandler(whereNightsAre, (told) => told.getByRole("button").click());
      await page.goto(site.url, { timeout: FIRST_START_MS });
      const restart = async () => void (await page.reload());
      return {
        page,
        context,
        restart,
        async setOffline(isOffline) {
          if (isOffline) await context.route(`${server.url}/**`, (route) => route.abort());
          else await context.unrouteAll();
        },
        async wakeAt(time) {
          setServerClock(server.store, time);
          await page.clock.setSystemTime(time);
          await restart();
        },
      };
    },
    readScreens() {
      return Promise.all(
        openPages().map(async (page) => (await page.locator("body").innerText()).replaceAll("\n", " | ")),
      );
    },
    async photograph(name) {
      await mkdir(PICTURES, { recursive: true });
      const pages = openPages();
      const paths = pages.map((_, index) => join(PICTURES, `${name} ${index + 1}.png`));
      await Promise.all(pages.map((page, index) => page.screenshot({ path: paths[index] })));
      return paths;
    },
    async close() {
      await Promise.all(contexts.map((context) => context.close()));
      site.close();
      await server.close();
    },
  };
}

export async function closeBrowser(): Promise<void> {
  await (await browser)?.close();
  browser = undefined;
}
