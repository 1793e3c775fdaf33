import { readJson } from "./request";
import { callServerRaw, failed, type ServerFailure, type ServerRequest } from "./serverRaw";

export type { ServerAccess } from "./serverCaller";
export { callServerRaw, type RawAnswer, type ServerFailure, type ServerRequest } from "./serverRaw";

export type ServerAnswer = { ok: true; data: unknown; status: number } | ServerFailure;

/**
 * The one way to the maker's server, under all clients. Never rejects. Two accepted calls fail by their body: "no_body" is
 * the server's own yes, and enough for an order; "invalid_body" is the page of a network on the way, and nothing was done.
 */
export async function callServer(request: ServerRequest): Promise<ServerAnswer> {
  const opened = await callServerRaw(request);
  if (!opened.ok) return opened;
  const answer = await readJson(opened);
  if (typeof answer === "string") return failed(answer, answer === "invalid_body" ? opened.response.status : 0);
  const { status, body: data } = answer;
  if (!(await opened.isCurrent())) return failed("session_changed", status);
  return data === undefined && status !== 204 ? failed("no_body", status) : { ok: true, data, status };
}
