import { TimeLimitError, withTimeLimit } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { bluetooth } from "@/platform/bluetooth";
import { createLinkCalls } from "../../bridge/linkCalls";
import type { RingAnswer, RingCommand, RingResponses } from "../protocol/parsers";
import { type CoolWearConnection, createCoolWearConnection } from "./connection";
import { createCoolWearScanner } from "./scanner";

const ANSWER_MS = 4000;

const calls = createLinkCalls();
const links = createEmitter<[isUp: boolean]>();
const answers = createEmitter<[RingAnswer]>();

/** The one necklace that the app itself talks to. */
export const connection = createCoolWearConnection(bluetooth, {
  onConnectionChange(state) {
    if (state === "connecting") return;
    if (state === "disconnected") calls.end();
    links.emit(state === "connected");
  },
  onData: answers.emit,
});
export const scanner = createCoolWearScanner(bluetooth);

export const onLinkChange = links.subscribe;
/** Hears every answer, also one that nobody asked for. */
export const onAnswer = answers.subscribe;

/** The necklace's answer to a command. Fails with the link, or when none comes in time. */
export async function ask<Command extends RingCommand>(
  cmd: Command,
  request: (connection: CoolWearConnection) => Promise<void>,
  limitMs = ANSWER_MS,
): Promise<RingResponses[Command]> {
  let release = () => {};
  // The answer may be faster than the phone's word that the command was written.
  const told = new Promise<RingResponses[Command]>((resolve) => {
    release = answers.subscribe((answer) => {
      if (answer.cmd === cmd) resolve(answer.data as RingResponses[Command]);
    });
  });
  try {
    const exchange = calls.ask(() => Promise.all([told, request(connection)]));
    return (await withTimeLimit(exchange, limitMs))[0];
  } catch (failure) {
    if (!(failure instanceof TimeLimitError)) throw failure;
    throw new Error(`等待设备响应超时 (0x${cmd.toString(16)})`);
  } finally {
    release();
  }
}
