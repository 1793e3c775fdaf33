/*
 * Starts the whole development setup and joins it under one local address. The API server comes
 * first, since its address goes into the environment of Metro, which is spawned next on a free
 * port. The page server then answers its own few files and hands every other request to one of
 * those two, choosing by path. A signal or Metro's exit takes all three down.
 */
import { spawn } from "node:child_process";
import { readFile } from "node:fs/promises";
import { createServer, type IncomingMessage, request, type ServerResponse } from "node:http";
import { connect, createServer as createProbe } from "node:net";
import { transformWithOxc } from "vite";
import { readModel } from "../server/ai/model";
import { startServer } from "../server/app";
import { pageClock } from "../server/clock";

/** Everything on one address: the page with the phone (./phone), and behind it the app as Metro serves it. */
const PORT = Number(process.env.PORT ?? 8080);
const HOST = "127.0.0.1";

/**
 * Listening on port 0 makes the system pick a free port. The probe must be closed before the
 * number is passed on, or Metro could not take that port.
 */
const freePort = () =>
  new Promise<number>((resolve, reject) => {
    const probe = createProbe().once("error", reject);
    probe.listen(0, HOST, () => {
      const address = probe.address();
      probe.close(() => resolve(typeof address === "object" && address ? address.port : 0));
    });
  });

const server = await startServer({
  port: Number(process.env.SERVER_PORT ?? 4390),
  dataDir: ".data",
  model: readModel(process.env),
});
const metroPort = await freePort();
/**
 * Entries after the spread win over the inherited ones. Node leaves out variables set to
 * undefined, so AI_KEY does not reach Metro.
 */
const metro = spawn("expo", ["start", "--web", "--localhost", "--port", String(metroPort)], {
  stdio: ["ignore", "inherit", "inherit"],
  env: {
    ...process.env,
    AI_KEY: undefined,
    BROWSER: "none",
    EXPO_NO_TYPESCRIPT_SETUP: "1",
    EXPO_OFFLINE: "1",
    EXPO_NO_TELEMETRY: "1",
    EXPO_PUBLIC_API_BASE_URL: server.url,
    EXPO_PUBLIC_SOUND_LIBRARY_URL: server.url,
  },
});

const PICTURES_AND_FONTS: Record<string, string> = {
  "velmo.png": "assets/velmo/velmo-open.png",
  "title.ttf": "node_modules/@expo-google-fonts/quicksand/700Bold/Quicksand_700Bold.ttf",
  "text.ttf": "node_modules/@expo-google-fonts/inter/400Regular/Inter_400Regular.ttf",
};

/** A file of the page around the app; its scripts are named without an ending, as they import each other. */
async function readPage(url: string): Promise<{ type: string; content: string | Buffer } | null> {
  if (url === "/") return { type: "text/html; charset=utf-8", content: await readFile("scripts/phone/index.html") };
  // A name is a single path segment without a query; anything else gives null and is forwarded. So
  // /phone/clock would read scripts/phone/clock.ts, while /phone/a/b goes on to Metro.
  const [, name = ""] = /^\/phone\/([\w.]+)$/.exec(url) ?? [];
  if (!name) return null;
  const known = PICTURES_AND_FONTS[name];
  if (known) return { type: name.endsWith("png") ? "image/png" : "font/ttf", content: await readFile(known) };
  if (name.endsWith(".css")) return { type: "text/css", content: await readFile(`scripts/phone/${name}`) };
  const path = `scripts/phone/${name}.ts`;
  const { code } = await transformWithOxc(await readFile(path, "utf8"), path);
  return { type: "text/javascript", content: code };
}

function forward(incoming: IncomingMessage, response: ServerResponse): void {
  const { method, url = "", headers } = incoming;
  const isServers = url.startsWith("/_control/");
  const port = isServers ? new URL(server.url).port : metroPort;
  const forwarded = request({ host: HOST, port, method, path: url, headers }, (answer) => {
    const isPage = answer.headers["content-type"]?.startsWith("text/html");
    // The script written below lengthens the page, so the old length would cut it off; this must
    // happen before writeHead sends the headers.
    if (isPage) delete answer.headers["content-length"];
    response.writeHead(answer.statusCode ?? 502, answer.headers);
    // Before the app's own scripts: its phone's clock may have been moved, together with the server's.
    if (isPage) response.write(`<!doctype html><script>${pageClock(server.store)}</script>`);
    answer.pipe(response);
  });
  forwarded.on("error", () => {
    // Metro refuses connections while it starts up, so this page asks again each second until it
    // answers.
    response.writeHead(503, { "Content-Type": "text/html; charset=utf-8", "Cache-Control": "no-store" });
    response.end('<meta http-equiv="refresh" content="1"><body style="background:#0f1528">');
  });
  incoming.pipe(forwarded);
}

const page = createServer(async (incoming, response) => {
  // A missing file or a script that fails to compile rejects and counts as not ours, so the
  // request goes to Metro.
  const own = await readPage(incoming.url ?? "").catch(() => null);
  if (!own) return forward(incoming, response);
  // The app's SQLite needs shared memory, which a frame has only in a page that asks for it too.
  response.setHeader("Cross-Origin-Embedder-Policy", "credentialless");
  response.setHeader("Cross-Origin-Opener-Policy", "same-origin");
  response.setHeader("Cache-Control", "no-store");
  response.setHeader("Content-Type", own.type).end(own.content);
});

// Metro's reload messages travel over a socket.
page.on("upgrade", (incoming, socket, head) => {
  // Node has already parsed the upgrade request, so it is written out again by hand for a plain
  // socket. Head holds bytes that came right after it and must go before the pipes start.
  const target = connect(metroPort, HOST, () => {
    const lines = Object.entries(incoming.headers).map(([name, value]) => `${name}: ${value}`);
    target.write(`GET ${incoming.url} HTTP/1.1\r\n${lines.join("\r\n")}\r\n\r\n`);
    target.write(head);
    socket.pipe(target).pipe(socket);
  });
  target.on("error", () => socket.destroy());
  socket.on("error", () => target.destroy());
});

page.listen(PORT, HOST, () => console.log(`\n  Velmo: http://${HOST}:${PORT}\n`));

/**
 * Killing Metro fires its exit event, which calls this again, so each step has to bear a second
 * call.
 */
function stop() {
  metro.kill();
  page.close();
  void server.close().finally(() => process.exit());
}
process.on("SIGINT", stop).on("SIGTERM", stop);
metro.on("exit", stop);
