import { type Answer, type Call, refuse, route, textOf } from "./http";
import { readUpload } from "./upload";
import { listenToWav, type Recording } from "./voice/sound";

const LONGEST_SECONDS = 60;
const LARGEST_FILE = 10_000_000;

/** Nothing here understands speech: without words from a test, only what can be measured is told. */
export const describeRecording = ({ seconds, isSilent }: Recording): string =>
  isSilent ? "" : `这段录音有 ${Math.max(1, Math.round(seconds))} 秒`;

async function transcribe(call: Call): Promise<Answer> {
  const { store, headers, heardTexts } = call;
  const file = await readUpload(call);
  if (!file?.size) return refuse(400, "audio_invalid");
  if (!file.type.startsWith("audio/")) return refuse(415, "audio_type_unsupported");
  if (file.size > LARGEST_FILE) return refuse(413, "audio_too_large");
  const recording = listenToWav(Buffer.from(await file.arrayBuffer()));
  if (recording && recording.seconds > LONGEST_SECONDS + 1) return refuse(400, "audio_too_long");

  // A repeated upload of the same clip hears the same words.
  const key = textOf(headers["idempotency-key"]);
  const text =
    store.get<string>("heard", key) ??
    heardTexts.shift() ??
    (recording ? describeRecording(recording) : "这是一段录音");
  if (!text) return refuse(422, "no_speech");
  if (key) store.set("heard", key, text);
  return { json: { text, quality: "good" } };
}

export const transcriptionRoutes = [route("POST", "/ai/stt/transcribe", "any", transcribe)];
