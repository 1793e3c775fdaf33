/*
 * Joins the paint functions of the neighbouring modules into one table and takes them in turn:
 * size by name, a fresh canvas seeded with that name, painting, and a screenshot of the finished
 * SVG in Chromium. All pictures share one page, so each must be saved before the next is loaded.
 */
import { mkdir } from "node:fs/promises";
import { fileURLToPath } from "node:url";
import { chromium } from "playwright-core";
import { createCanvas } from "./canvas";
import { covers } from "./covers";
import { fire } from "./fire";
import { land } from "./land";
import type { Pictures } from "./motifs";
import { noise } from "./noise";
import { rain } from "./rain";
import { water } from "./water";

/** Paints the pictures of the sleep sounds, or those whose names hold a given word, into assets/sound-art. */
const FOLDER = fileURLToPath(new URL("../../assets/sound-art/", import.meta.url));
const QUALITY = 62;
const wanted = process.argv.slice(2);

const sizeOf = (name: string): [width: number, height: number] => {
  if (name in covers) return [800, 450];
  return name === "sound-hero-rain-night" ? [1280, 720] : [1024, 1024];
};

await mkdir(FOLDER, { recursive: true });
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? "/usr/bin/chromium" });
const page = await browser.newPage();
/**
 * If two modules used the same name, the later one here would win.
 */
const pictures: Pictures = { ...rain, ...water, ...land, ...fire, ...noise, ...covers };
for (const [name, paint] of Object.entries(pictures)) {
  if (wanted.length && !wanted.some((part) => name.includes(part))) continue;
  const [width, height] = sizeOf(name);
  const canvas = createCanvas(name, width, height);
  paint(canvas);
  // The viewport matches the picture, so the screenshot has exactly its size.
  await page.setViewportSize({ width, height });
  await page.setContent(`<body style="margin:0">${canvas.finish()}`);
  await page.screenshot({ path: `${FOLDER}${name}.jpg`, type: "jpeg", quality: QUALITY });
}
await browser.close();
