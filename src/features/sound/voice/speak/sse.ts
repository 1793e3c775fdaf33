/**
 * Turns a byte stream into named events with parsed JSON data, line by line and without waiting
 * for the end. Both limits keep a stream that sends no line break or blank line from filling the
 * memory. Cancelling the reader is left to the caller.
 */
const LONGEST_DATA = 14_000;
const LONGEST_REST = 15_000;

export interface ServerSentEvent {
  name: string;
  data: unknown;
}

export type ByteReader = Pick<ReadableStreamDefaultReader<Uint8Array>, "read" | "cancel">;

async function* readLines(reader: ByteReader): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  let rest = "";
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    // Streaming mode holds back a character whose bytes are split between two reads.
    const lines = (rest + decoder.decode(part.value, { stream: true })).split("\n");
    rest = lines.pop() ?? "";
    yield* lines.map((line) => line.replace(/\r$/, ""));
    if (rest.length > LONGEST_REST) throw new Error("voice_pcm_frame_too_large");
  }
}

/** The events of a stream as they arrive. Throws at anything too long to be one, or with data that is no JSON. */
export async function* readEvents(reader: ByteReader): AsyncGenerator<ServerSentEvent> {
  let name = "";
  let data = "";
  for await (const line of readLines(reader)) {
    if (line.startsWith("event:")) name = line.slice("event:".length).trim();
    else if (line.startsWith("data:")) data = line.slice("data:".length).trim();
    if (data.length > LONGEST_DATA) throw new Error("voice_pcm_frame_too_large");
    if (line !== "") continue;
    // A blank line ends an event; one lacking a name or data is dropped before any parsing.
    if (name && data) yield { name, data: JSON.parse(data) };
    name = "";
    data = "";
  }
}
