import { type Answer, refuse, route } from "../http";
import { openSound } from "./library";

/** Players ask for the piece that they need next, and can go back to the beginning only where they get it. */
function piece(file: Buffer, range = ""): Answer {
  const [asked, from, to] = /^bytes=(\d+)-(\d*)$/.exec(range) ?? [];
  const type = "audio/wav";
  if (!asked) return { bytes: file, type, headers: { "Accept-Ranges": "bytes" } };
  const start = Number(from);
  const end = Math.min(Number(to || file.length), file.length - 1);
  if (start > end) return refuse(416, "invalid_range");
  const headers = { "Accept-Ranges": "bytes", "Content-Range": `bytes ${start}-${end}/${file.length}` };
  return { status: 206, bytes: file.subarray(start, end + 1), type, headers };
}

/** Named as the library names its files; players look at the bytes, and these are WAV. */
export const soundRoutes = [
  route("GET", "/UPLOAD/mp3/(\\d{4,})\\.mp3", "none", ({ params, headers }) => {
    const file = openSound(Number(params[0]));
    return file ? piece(file, headers.range) : refuse(404, "not_found");
  }),
];
