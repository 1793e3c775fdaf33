import { spawn } from "node:child_process";
import { readFile } from "node:fs/promises";
import { createServer, request } from "node:http";
import { connect, createServer as createProbe } from "node:net";
import { startServer } from "../server/app";

/** Everything on one address: the page with the phone's frame, and behind it the app as Metro serves it. */
const PORT = Number(process.env.PORT ?? 8080);
const HOST = "127.0.0.1";

const freePort = () =>
  new Promise<number>((resolve, reject) => {
    const probe = createProbe().once("error", reject);
    probe.listen(0, HOST, () => {
      const address = probe.address();
      probe.close(() => resolve(typeof address === "object" && address ? address.port : 0));
    });
  });

const server = await startServer({ port: Number(process.env.SERVER_PORT ?? 4390), dataDir: ".data" });
const metroPort = await freePort();
const metro = spawn("expo", ["start", "--web", "--localhost", "--port", String(metroPort)], {
  stdio: ["ignore", "inherit", "inherit"],
  env: {
    ...process.env,
    BROWSER: "none",
    EXPO_NO_TYPESCRIPT_SETUP: "1",
    EXPO_OFFLINE: "1",
    EXPO_NO_TELEMETRY: "1",
    EXPO_PUBLIC_API_BASE_URL: server.url,
    EXPO_PUBLIC_SOUND_LIBRARY_URL: server.url,
  },
});

const page = createServer(async (incoming, response) => {
  if (incoming.url === "/") {
    response.setHeader("Content-Type", "text/html; charset=utf-8");
    response.end(await readFile("scripts/frame.html"));
    return;
  }
  const { method, url, headers } = incoming;
  const forwarded = request({ host: HOST, port: metroPort, method, path: url, headers }, (answer) => {
    response.writeHead(answer.statusCode ?? 502, answer.headers);
    answer.pipe(response);
  });
  forwarded.on("error", () => {
    response.writeHead(503, { "Content-Type": "text/html; charset=utf-8", "Cache-Control": "no-store" });
    response.end('<meta http-equiv="refresh" content="1"><body style="background:#0f1528">');
  });
  incoming.pipe(forwarded);
});

// Metro's reload messages travel over a socket.
page.on("upgrade", (incoming, socket, head) => {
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

function stop() {
  metro.kill();
  page.close();
  void server.close().finally(() => process.exit());
}
process.on("SIGINT", stop).on("SIGTERM", stop);
metro.on("exit", stop);
