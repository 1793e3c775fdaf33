/** Makes the three noises that come with the app: npx tsx server/sounds/noises.ts */
import { writeFileSync } from "node:fs";
import { openStudio } from "./studio";
import { toWav } from "./wav";

const { white } = openStudio(8, 7, 32_000);

// The loudness that is measured falls short of what an ear makes of noise all over the scale.
const noises = {
  white: toWav(white(), 0.061),
  pink: toWav(white().pinken(), 0.04),
  brown: toWav(white().pinken().pinken(), 0.037),
};
for (const [color, file] of Object.entries(noises)) writeFileSync(`assets/sounds/noise-${color}.wav`, file);
