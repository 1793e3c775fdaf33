/*
 * Checks the sounds as a player would get them: the scenes are fetched from a running server,
 * their WAV bytes are turned back into a Loop, and that Loop is measured for length, loudness and
 * a click at its seam. Requests for a piece of a file go through the same server. The three noises
 * are read from disk instead, so their files must exist before the run.
 */
import { readFileSync } from "node:fs";
import { afterAll, beforeAll, describe, expect, it } from "vitest";
import { soundScenes } from "@/features/sound/sound/soundScenes";
import { type RunningServer, startServer } from "../app";
import { Loop } from "./loop";
import { loudnessOf } from "./mix";

let server: RunningServer;
beforeAll(async () => {
  server = await startServer();
});
afterAll(() => server.close());

const get = (path: string, range = "") => fetch(server.url + path, { headers: range ? { Range: range } : {} });
const bytesOf = async (response: Response) => Buffer.from(await response.arrayBuffer());

function read(file: Buffer): Loop {
  expect(file.toString("latin1", 0, 4)).toBe("RIFF");
  // The samples follow a header of 44 bytes and take two bytes each.
  const samples = new Float32Array((file.length - 44) / 2);
  for (let i = 0; i < samples.length; i++) samples[i] = file.readInt16LE(44 + i * 2) / 32_768;
  return new Loop(samples, file.readUInt32LE(24));
}

/** How often in a second a loop bends as sharply as where its end meets its beginning: a click would be the only one. */
function bendsLikeItsSeam({ samples, rate }: Loop): number {
  const { length } = samples;
  const at = (i: number) => samples[(i + length) % length]!;
  const bend = (i: number) => Math.abs(at(i - 1) - 2 * at(i) + at(i + 1));
  // Two bends reach across the seam: the one around the last sample and the one around the first.
  const seam = Math.max(bend(-1), bend(0));
  let count = 0;
  for (let i = 0; i < length; i++) if (bend(i) >= seam) count++;
  // The seam counts itself, so a single sharp bend in 40 seconds gives 1 / 40 = 0.025, far below
  // the 1 that the tests demand.
  return (count * rate) / length;
}

describe("the library of sounds", () => {
  it.each(soundScenes.filter(({ category }) => category !== "noise"))("has $id", async ({ uri, duration }) => {
    const response = await get(new URL(String(uri)).pathname);
    expect(response.headers.get("content-type")).toBe("audio/wav");
    const sound = read(await bytesOf(response));
    expect(sound.samples.length / sound.rate).toBe(Math.min(duration, 40));
    expect(bendsLikeItsSeam(sound)).toBeGreaterThan(1);
    // toWav aims at 0.04 but writes full scale as 32,000, while read divides by 32,768: 0.04 *
    // 32,000 / 32,768 = 0.039.
    expect(Math.abs(loudnessOf(sound) - 0.039)).toBeLessThan(0.002);
  });

  it("gives players the piece that they ask for", async () => {
    const path = "/UPLOAD/mp3/0507.mp3";
    const whole = await bytesOf(await get(path));
    const piece = await get(path, "bytes=100-199");
    expect(piece.status).toBe(206);
    expect(piece.headers.get("content-range")).toBe(`bytes 100-199/${whole.length}`);
    expect(await bytesOf(piece)).toEqual(whole.subarray(100, 200));
    expect((await get(path, `bytes=${whole.length}-`)).status).toBe(416);
    expect((await get("/UPLOAD/mp3/9999.mp3")).status).toBe(404);
  });
});

it.each([
  ["white", 3],
  ["pink", 0],
  ["brown", -3],
])("%s noise has its colour and no seam", (color, risePerOctave) => {
  const noise = read(readFileSync(`assets/sounds/noise-${color}.wav`));
  const power = (hertz: number) =>
    noise
      .copy()
      .bandPass(hertz, 2)
      .samples.reduce((sum, sample) => sum + sample ** 2, 0);
  // From 250 to 4000 hertz is four octaves, hence the division by 4; the result may miss the
  // expected decibels by less than 0.5.
  expect((10 * Math.log10(power(4000) / power(250))) / 4).toBeCloseTo(risePerOctave, 0);
  expect(bendsLikeItsSeam(noise)).toBeGreaterThan(1);
});
