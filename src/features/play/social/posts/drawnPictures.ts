import { createSerialQueue, withTimeLimit } from "@/core/async";
import { createEmitter } from "@/core/emitter";
import { findDreamImage, svgInAddress } from "@/features/mind/dreams/pictures/pictureFiles";
import { base64ToBytes } from "@/platform/base64";
import { readTextFile } from "@/platform/fileSystem";

/** A drawing on its way to a picture made of points: servers take no others. */
export interface Drawing {
  xml: string;
  /** The PNG as Base64. */
  done(png: string | undefined): void;
}

const LIMIT_MS = 20_000;

const queue = createSerialQueue();
const changes = createEmitter();
let current: Drawing | null = null;

export const subscribeDrawing = changes.subscribe;
export const getDrawing = (): Drawing | null => current;

function show(drawing: Drawing | null): void {
  current = drawing;
  changes.emit();
}

/** The PNG of a picture that the phone drew itself. Rejects while no `PictureEasel` is mounted. */
export async function drawSvgPicture(uri: string): Promise<Uint8Array> {
  const address = (await findDreamImage(uri)) ?? uri;
  const xml = address.startsWith("data:") ? svgInAddress(address) : await readTextFile(address);
  return queue.run(async () => {
    const drawn = new Promise<string | undefined>((done) => show({ xml, done }));
    try {
      return base64ToBytes((await withTimeLimit(drawn, LIMIT_MS)) ?? "");
    } finally {
      show(null);
    }
  });
}
