import { vi } from "vitest";

/** Stands in for the browser's WebSocket: the test is the server. */
export class FakeSocket {
  static opened: FakeSocket[] = [];
  readyState = 0;
  bufferedAmount = 0;
  sent: (string | Uint8Array)[] = [];
  onopen?: (() => void) | null;
  onclose?: (() => void) | null;
  onerror?: (() => void) | null;
  onmessage?: ((event: { data: unknown }) => void) | null;

  constructor(readonly address: string) {
    FakeSocket.opened.push(this);
  }
  accept() {
    this.readyState = 1;
    this.onopen?.();
  }
  send(data: string | Uint8Array) {
    this.sent.push(data);
  }
  close() {
    this.readyState = 3;
  }
  /** Says something to the app about the capture that it named. */
  say(message: object) {
    const { captureId } = JSON.parse(String(this.sent[0]));
    this.onmessage?.({ data: JSON.stringify({ captureId, ...message }) });
  }
  /** The control messages, and how many frames came between them. */
  heard(): (string | number)[] {
    const parts: (string | number)[] = [];
    for (const data of this.sent) {
      if (typeof data === "string") parts.push(JSON.parse(data).type);
      else if (typeof parts.at(-1) === "number") parts.push((parts.pop() as number) + 1);
      else parts.push(1);
    }
    return parts;
  }
}

export function stubSockets(): typeof FakeSocket {
  FakeSocket.opened = [];
  vi.stubGlobal("WebSocket", FakeSocket);
  return FakeSocket;
}
