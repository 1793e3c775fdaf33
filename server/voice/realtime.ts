/*
 * Checks an upgrade request, then plays a speech recogniser over the socket. The token, the ban
 * and a planned fault are boiled down to one status, and only 101 leads on to the recogniser.
 * There, bytes feed the ear and may bring a partial text, while text messages are controls:
 * "start" sets the capture id and "finish" brings the final text. The words come from the shared
 * queue of heard texts, or else from the measured length.
 */
import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import { asRecord, asText, parseJson } from "@/core/read";
import type { Fault } from "../faults";
import type { Shared } from "../http";
import { readToken } from "../tokens";
import { describeRecording } from "../transcription";
import type { User } from "../users";
import { acceptSocket } from "./socket";
import { openEar } from "./sound";

const PATH = "/ai/stt/realtime";
const CONSENT_REVISION = "aliyun-asr-v1";
/** What the frames are taken for: mono, 16 bit. */
const CAPTURE_RATE = 16_000;
const SIGNS_A_SECOND = 4;

/** The words grow while the sound comes in; "finish" brings the whole. */
function recognise(request: IncomingMessage, stream: Duplex, fault: Fault | undefined, heardTexts: string[]): void {
  const ear = openEar(CAPTURE_RATE);
  let captureId = "";
  let shownSeconds = 0;

  const say = (message: object) => {
    const send = () => socket.send(JSON.stringify({ captureId, ...message }));
    // A delay wins over "hang": a fault with both still sends, only later.
    if (fault?.delayMs) setTimeout(send, fault.delayMs);
    else if (fault?.how !== "hang") send();
  };
  const words = () => heardTexts[0] ?? describeRecording(ear.recording());

  const socket = acceptSocket(request, stream, (message) => {
    if (typeof message !== "string") {
      ear.hear(message);
      const seconds = Math.floor(ear.recording().seconds);
      // Only a newly completed second brings a partial. Sound of 1.9 seconds counts as 1, and one
      // large message that completes three seconds brings one partial, not three.
      if (seconds <= shownSeconds) return;
      shownSeconds = seconds;
      // Second 1 shows 4 signs, second 2 shows 8.
      return say({ type: "partial", text: words().slice(0, seconds * SIGNS_A_SECOND) });
    }
    const control = asRecord(parseJson(message));
    if (control?.type === "start") {
      captureId = asText(control.captureId) ?? "";
      const isAgreed = captureId !== "" && control.consentRevision === CONSENT_REVISION;
      if (!isAgreed) return say({ type: "error", reason: "invalid_control", fallback: true });
      // The fault's body is spread last, so a type of its own replaces "ready".
      return say({ type: "ready", ...asRecord(fault?.body) });
    }
    if (control?.type !== "finish") return;
    if (fault?.how === "cut") return void stream.destroy();
    const text = words();
    // Until here the words were only looked at; now they are taken, so the next capture gets the
    // next ones.
    heardTexts.shift();
    say({ type: "final", outcome: text ? "success" : "no_speech", text });
  });
}

/** Opens the one WebSocket of this server. Browsers can't send a header with it, so they may name the token in the address. */
export function openRealtime(request: IncomingMessage, stream: Duplex, shared: Shared): void {
  const { pathname, searchParams } = new URL(request.url ?? "/", "http://local");
  const token = request.headers.authorization?.replace(/^Bearer /, "") ?? searchParams.get("token") ?? "";
  const subject = readToken(shared.store, token);
  const isBanned = subject && shared.store.get<User>("user", subject.sub)?.banned;
  const refusal = pathname !== PATH ? "404 Not Found" : !subject ? "401 Unauthorized" : isBanned && "403 Forbidden";
  const fault = shared.faults.take("GET", pathname);
  // A fault's status goes before the refusal's, whose number is read from its text: "401
  // Unauthorized" gives 401.
  const status = fault?.status ?? (refusal ? Number.parseInt(refusal, 10) : 101);
  shared.faults.record({ method: "GET", path: pathname, status });
  if (status !== 101) return void stream.end(`HTTP/1.1 ${refusal || status}\r\nConnection: close\r\n\r\n`);
  recognise(request, stream, fault, shared.heardTexts);
}
