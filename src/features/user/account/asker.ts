import { type ApiUserSession, captureApiUserSession } from "./captures";
import { getPerson } from "./insightScope";
import { callServer, type ServerAnswer, type ServerRequest } from "./serverCall";
import { failed } from "./serverRaw";

/** Whoever had the phone when something was asked for, however long it waits: it is done in his name, or not at all. */
export interface Asker {
  /** The user's session; a guest has none here. */
  session: ApiUserSession | null;
  isHere(): boolean;
}

export async function holdAsker(): Promise<Asker> {
  const person = getPerson();
  const session = await captureApiUserSession().catch(() => null);
  return { session, isHere: () => getPerson() === person };
}

/** Calls the server in the asker's name. "no_session" also when he has gone: then nothing was sent. */
export async function callServerFor(
  { session, isHere }: Asker,
  request: Omit<ServerRequest, "access" | "session">,
): Promise<ServerAnswer> {
  if (!isHere()) return failed("no_session");
  return callServer({ ...request, ...(session ? { access: "user", session } : { access: "any" }) });
}
