/*
 * Takes a request from its headers to its answer, with the faults that tests have ordered. `serve`
 * sets the order: origin headers, fault and token, body, then the matching route behind
 * `authorise`, and `send` at the end. A false answer takes the handler's place, whereas a delay or
 * a cut touches only the answer of a handler that has already done its work.
 */
import type { IncomingMessage, ServerResponse } from "node:http";
import { type Answer, type Call, type Route, refuse, type Shared } from "./http";
import { readToken } from "./tokens";
import type { User } from "./users";

/**
 * In bytes, counted as they arrive and not taken from a header.
 */
const LARGEST_BODY = 20_000_000;

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Pages of other machines don't come this far. */
function allowOrigin({ headers }: IncomingMessage, response: ServerResponse): void {
  // The headers below depend on the origin, so a cache must not hand one origin's answer to
  // another.
  response.setHeader("Vary", "Origin");
  if (!headers.origin) return;
  response.setHeader("Access-Control-Allow-Origin", headers.origin);
  response.setHeader("Access-Control-Allow-Headers", headers["access-control-request-headers"] ?? "*");
  response.setHeader("Access-Control-Allow-Methods", "GET, POST, PUT, PATCH, DELETE");
  response.setHeader("Access-Control-Expose-Headers", "*");
}

async function readBody(request: IncomingMessage): Promise<Buffer | null> {
  const parts: Buffer[] = [];
  let size = 0;
  for await (const part of request) {
    // Past the limit it reads on but keeps nothing more: memory stays bounded, and a client that
    // listens only after sending still gets its 413.
    size += part.length;
    if (size <= LARGEST_BODY) parts.push(part);
  }
  return size <= LARGEST_BODY ? Buffer.concat(parts) : null;
}

/**
 * Null stands for broken JSON alone, which `serve` answers with 400. Another type, an empty body,
 * or JSON that is no object gives an empty object.
 */
function parse(raw: Buffer, type = ""): Call["body"] | null {
  // A browser sends any other type for any page, without asking here first.
  if (!/^application\/json\s*(?:;|$)/i.test(type) || !raw.length) return {};
  try {
    const body: unknown = JSON.parse(raw.toString());
    return typeof body === "object" && body !== null && !Array.isArray(body) ? (body as Call["body"]) : {};
  } catch {
    return null;
  }
}

/**
 * Undefined lets the call go on. The ban is looked up at each call, so a token given out earlier
 * stops working too.
 */
function authorise({ subject, store }: Call, access: Route["access"]): Answer {
  if (access === "none") return undefined;
  if (!subject) return refuse(401, "unauthorized", "请重新登录");
  if (store.get<User>("user", subject.sub)?.banned) return refuse(403, "user_banned", "账号已被封禁");
  return access === "user" && subject.type !== "user" ? refuse(403, "user_only") : undefined;
}

const handle = (call: Call, found: Route) => authorise(call, found.access) ?? found.handle(call);

/** What a fault puts in the place of the real answer. */
function falseAnswer({ fault }: Call): Answer {
  const { how, status, body } = fault ?? {};
  if (how === "garbage") return { status, bytes: Buffer.from("<html>"), type: "text/html" };
  // A fault with neither leaves the real answer in place. A status alone, such as 503, gives the
  // error "http_503".
  if (status === undefined && body === undefined) return undefined;
  return { status, json: body ?? { error: `http_${status}` } };
}

function send(response: ServerResponse, answer: NonNullable<Answer>, isCut = false): void {
  const isJson = "json" in answer;
  const bytes = isJson ? Buffer.from(JSON.stringify(answer.json)) : answer.bytes;
  response.writeHead(answer.status ?? 200, {
    "Content-Type": isJson ? "application/json" : answer.type,
    "Content-Length": bytes.length,
    ...answer.headers,
  });
  // `Content-Length` has promised all the bytes, so the client notices the break. Of the 11 bytes
  // of {"ok":true}, 6 go out.
  if (isCut) response.write(bytes.subarray(0, Math.ceil(bytes.length / 2)), () => response.destroy());
  else response.end(bytes);
}

function readCall(request: IncomingMessage, response: ServerResponse, shared: Shared) {
  const { pathname: path, searchParams: query } = new URL(request.url ?? "/", "http://local");
  const { method = "GET", headers } = request;
  const isControl = path.startsWith("/_control");
  // Control calls are neither logged nor hit by faults, so a fault can't block the call that ends
  // it.
  if (!isControl) {
    // "close" also follows "finish"; the first to come removes both listeners, so a call is logged
    // once. Status 0 means that no answer had begun.
    const record = () => {
      response.off("finish", record).off("close", record);
      shared.faults.record({ method, path, status: response.headersSent ? response.statusCode : 0 });
    };
    response.on("finish", record).on("close", record);
  }
  const fault = isControl ? undefined : shared.faults.take(method, path);
  const token = headers.authorization?.replace(/^Bearer /, "");
  const subject = token ? readToken(shared.store, token) : null;
  return { ...shared, method, path, query, headers, fault, subject, request, response };
}

export async function serve(
  request: IncomingMessage,
  response: ServerResponse,
  routes: readonly Route[],
  shared: Shared,
): Promise<void> {
  allowOrigin(request, response);
  if (request.method === "OPTIONS") return void response.writeHead(204).end();
  const opened = readCall(request, response, shared);
  const { method, path, fault } = opened;
  const raw = await readBody(request);
  // Nothing is sent, and the connection stays open until one side closes it.
  if (fault?.how === "hang") return;
  if (!raw) return send(response, { status: 413, json: { error: "too_large" } });
  const body = parse(raw, request.headers["content-type"]);
  if (!body) return send(response, { status: 400, json: { error: "invalid_json" } });

  const found = routes.find((entry) => entry.method === method && entry.path.test(path));
  const call: Call = { ...opened, raw, body, params: found?.path.exec(path)?.slice(1) ?? [] };
  // Does the work once more and drops that answer, like a phone that repeats its call.
  if (fault?.how === "twice" && found) await handle(call, found);
  const answer = falseAnswer(call) ?? (found ? await handle(call, found) : refuse(404, "not_found"));
  if (!answer) return;
  if (fault?.delayMs) await wait(fault.delayMs);
  send(response, answer, fault?.how === "cut");
}
