import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { authRoutes, settings, type User } from "./auth";
import { energyRoutes } from "./energy";
import { createFaults, type Fault, type Faults } from "./faults";
import { type Answer, type Call, type Route, refuse, route } from "./http";
import { shopRoutes } from "./shop";
import { openStore, type Store } from "./store";
import { syncRoutes } from "./sync";
import { readToken } from "./tokens";

export interface ServerOptions {
  /** 0 takes a free one. */
  port?: number;
  /** Kept between runs; in memory without it. */
  dataDir?: string;
  /** Every phone's code, so that nobody has to read it. */
  fixedCode?: string;
}

export interface RunningServer {
  url: string;
  faults: Faults;
  store: Store;
  close(): Promise<void>;
}

const LARGEST_BODY = 20_000_000;

const healthRoutes = [
  route("GET", "/health", "none", () => ({ json: { ok: true, db: true, deepseekConfigured: true } })),
];

const routes: Route[] = [...authRoutes, ...syncRoutes, ...energyRoutes, ...shopRoutes, ...healthRoutes];

function controlRoutes(faults: Faults): Route[] {
  return [
    route("POST", "/_control/fault", "none", ({ body }) => {
      faults.add(body as unknown as Fault);
      return { json: { ok: true } };
    }),
    route("POST", "/_control/clear", "none", () => {
      faults.clear();
      return { json: { ok: true } };
    }),
    route("GET", "/_control/log", "none", () => ({ json: faults.log })),
  ];
}

async function readBody(request: IncomingMessage): Promise<Buffer> {
  const parts: Buffer[] = [];
  let size = 0;
  for await (const part of request) {
    size += part.length;
    if (size > LARGEST_BODY) throw new Error("too large");
    parts.push(part);
  }
  return Buffer.concat(parts);
}

function parse(raw: Buffer, type = ""): Record<string, unknown> {
  if (!type.includes("json") || !raw.length) return {};
  const body: unknown = JSON.parse(raw.toString());
  return typeof body === "object" && body !== null ? (body as Record<string, unknown>) : {};
}

function answer(response: ServerResponse, given: NonNullable<Answer>): void {
  const isJson = "json" in given;
  response.writeHead(given.status ?? 200, {
    "Content-Type": isJson ? "application/json" : given.type,
    ...given.headers,
  });
  response.end(isJson ? JSON.stringify(given.json) : given.bytes);
}

function authorise(call: Call, access: Route["access"]): Answer {
  if (access === "none") return undefined;
  if (!call.subject) return refuse(401, "unauthorized", "请重新登录");
  if (call.store.get<User>("user", call.subject.sub)?.banned) return refuse(403, "user_banned", "账号已被封禁");
  return access === "user" && call.subject.type !== "user" ? refuse(403, "user_only") : undefined;
}

/** Answers as the fault wants; false when the call goes on as usual. */
async function misbehave(fault: Fault, response: ServerResponse): Promise<boolean> {
  if (fault.delayMs) await new Promise((resolve) => setTimeout(resolve, fault.delayMs));
  if (fault.how === "hang") return true;
  if (fault.how === "cut") {
    response.writeHead(200, { "Content-Type": "application/json", "Content-Length": 1000 });
    response.write('{"half":');
    response.destroy();
    return true;
  }
  if (fault.how === "garbage")
    answer(response, { status: fault.status, bytes: Buffer.from("<html>"), type: "text/html" });
  else if (fault.status)
    answer(response, { status: fault.status, json: fault.body ?? { error: `http_${fault.status}` } });
  return fault.how === "garbage" || fault.status !== undefined;
}

/** The maker's server as the app knows it, for development and tests: only this machine reaches it. */
export async function startServer(options: ServerOptions = {}): Promise<RunningServer> {
  const store = openStore(options.dataDir);
  const faults = createFaults();
  const table = [...routes, ...controlRoutes(faults)];
  settings.fixedCode = options.fixedCode ?? "";

  async function serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { pathname: path, searchParams: query } = new URL(request.url ?? "/", "http://local");
    response.setHeader("Access-Control-Allow-Origin", request.headers.origin ?? "*");
    response.setHeader("Access-Control-Allow-Headers", "*, Authorization, Content-Type, Idempotency-Key, X-Request-Id");
    response.setHeader("Access-Control-Allow-Methods", "*");
    response.setHeader("Access-Control-Expose-Headers", "*");
    if (request.method === "OPTIONS") return void response.writeHead(204).end();
    const isControl = path.startsWith("/_control");
    response.on("close", () => {
      if (!isControl) faults.record({ method: request.method ?? "", path, status: response.statusCode });
    });
    const raw = await readBody(request);
    const fault = isControl ? undefined : faults.take(request, path);
    if (fault && (await misbehave(fault, response))) return;
    const found = table.find((entry) => entry.method === request.method && entry.path.test(path));
    if (!found) return answer(response, { status: 404, json: { error: "not_found" } });
    const token = request.headers.authorization?.replace(/^Bearer /, "");
    const call: Call = {
      method: found.method,
      path,
      query,
      headers: request.headers,
      body: parse(raw, request.headers["content-type"]),
      raw,
      params: found.path.exec(path)?.slice(1) ?? [],
      subject: token ? readToken(store, token) : null,
      store,
      request,
      response,
    };
    const given = authorise(call, found.access) ?? (await found.handle(call));
    if (given) answer(response, given);
  }

  const server = createServer((request, response) => {
    serve(request, response).catch((failure: unknown) => {
      console.error("[server]", failure);
      if (!response.headersSent) answer(response, { status: 500, json: { error: "server_error" } });
      else response.destroy();
    });
  });
  await new Promise<void>((resolve, reject) => {
    server.once("error", reject).listen(options.port ?? 0, "127.0.0.1", resolve);
  });
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    faults,
    store,
    async close() {
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
      store.close();
    },
  };
}
