import { type Call, route, textOf } from "./http";

const keyOf = ({ subject, body }: Call) => `${subject?.type}:${subject?.sub}:${textOf(body.token)}`;

/** Registered phones are only remembered: nothing here sends a message. */
export const pushRoutes = [
  route("POST", "/push/register", "any", (call) => {
    call.store.set("push", keyOf(call), call.body);
    return { json: { ok: true } };
  }),
  route("POST", "/push/unregister", "any", (call) => {
    call.store.remove("push", keyOf(call));
    return { json: { ok: true } };
  }),
];
