/*
 * Renders drawings to WebP files: it gathers picture names with functions that answer SVG text,
 * opens a Chromium, lets one page turn each wanted drawing into an image and writes the result.
 * Importing it runs it, since the work stands at top level. The functions in the map wait until
 * their turn, so unwanted pictures cost no drawing.
 */
import { existsSync } from "node:fs";
import { mkdir, writeFile } from "node:fs/promises";
import { fileURLToPath } from "node:url";
import { chromium } from "playwright-core";
import { paintGarden } from "./garden";
import { keepsakeNames, paintKeepsake } from "./keepsakes";
import { monsters, paintMonster } from "./monsters";
import { objectNames, paintObject } from "./objects";
import { paintPlant, STAGES } from "./plants";
import { paintQuestScene, questSceneNames } from "./quests";
import { recipes } from "./recipes";
import { paintSeed } from "./seeds";

/** Paints the pictures of garden and evening ritual, or those whose names hold a given word, into assets/garden. */
const FOLDER = fileURLToPath(new URL("../../assets/garden/", import.meta.url));
const QUALITY = 0.76;
const wanted = process.argv.slice(2);

const pictures = new Map<string, () => string>();
/**
 * Kinds whose seed picture doesn't follow the pattern kind-seed: "seal-plant" is saved as
 * "seal-seed-plot".
 */
const SEEDS: Record<string, string> = { "seal-plant": "seal-seed-plot", "night-post-plant": "night-post-seed-v1" };
for (const kind of Object.keys(recipes)) {
  pictures.set(SEEDS[kind] ?? `${kind}-seed`, () => paintSeed(kind));
  for (const stage of STAGES) pictures.set(`${kind}-${stage}`, () => paintPlant(kind, stage));
}
for (const name of ["seal-seed-orb-hd", "seal-seed-orb-v5"])
  pictures.set(name, () => paintSeed("seal-plant", { isFound: true }));
for (const name of Object.keys(monsters)) pictures.set(name, () => paintMonster(name));
for (const name of objectNames) pictures.set(name, () => paintObject(name));
for (const name of keepsakeNames) pictures.set(name, () => paintKeepsake(name));
for (const name of questSceneNames) pictures.set(name, () => paintQuestScene(name));
pictures.set("garden-moonlight-scene", paintGarden);

async function openBrowser() {
  const own = process.env.CHROMIUM ?? "/usr/bin/chromium";
  // A path with no file behind it, even one set in CHROMIUM, leads to the packed browser, whose
  // module is loaded only then.
  if (existsSync(own)) return chromium.launch({ executablePath: own });
  const { default: packed } = await import("@sparticuz/chromium");
  return chromium.launch({ executablePath: await packed.executablePath(), args: packed.args });
}

await mkdir(FOLDER, { recursive: true });
const browser = await openBrowser();
const page = await browser.newPage();
for (const [name, paint] of pictures) {
  // Without words everything is painted; otherwise one matching part is enough, so "moon" picks
  // garden-moonlight-scene and keepsake-moon_thread.
  if (wanted.length && !wanted.some((part) => name.includes(part))) continue;
  // The function runs inside the page and can't see variables from here, so drawing and quality
  // are passed in and base64 text comes back.
  const data = await page.evaluate(
    async ([drawing, quality]) => {
      const image = new Image();
      image.src = URL.createObjectURL(new Blob([drawing], { type: "image/svg+xml" }));
      // Painting before the image is decoded could leave the canvas blank; a drawing that can't be
      // read rejects here and stops the run.
      await image.decode();
      const canvas = document.createElement("canvas");
      [canvas.width, canvas.height] = [image.width, image.height];
      canvas.getContext("2d")?.drawImage(image, 0, 0);
      URL.revokeObjectURL(image.src);
      return canvas.toDataURL("image/webp", quality).split(",")[1] ?? "";
    },
    [paint(), QUALITY] as const,
  );
  await writeFile(`${FOLDER}${name}.webp`, data, "base64");
}
await browser.close();
