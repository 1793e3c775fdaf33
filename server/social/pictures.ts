/*
 * Takes in pictures for posts and profiles, keeps them in the store and serves them under
 * /uploads/. The generated name is both the store key and the end of the address, which is how
 * ownPictures gets from an address back to the owner.
 */
import { hash31 } from "@/core/hash";
import { asArray, asText } from "@/core/read";
import { paintDream } from "../ai/picture";
import { userOf } from "../energy";
import { type Answer, type Call, refuse, route } from "../http";
import type { Store } from "../store";
import { readUpload } from "../upload";

interface Picture {
  owner: string;
  type: string;
  /** Base64. */
  content: string;
}

/**
 * The part after the slash becomes the file's ending, as in image/jpeg and .jpeg.
 */
const TYPES = ["image/jpeg", "image/png", "image/webp", "image/gif"];
const LARGEST = 10_000_000;
const MOST = 9;

async function takePicture(call: Call): Promise<Answer> {
  const file = await readUpload(call);
  // Stops both a missing file and one of 0 bytes.
  if (!file?.size) return refuse(400, "image_invalid");
  if (!TYPES.includes(file.type)) return refuse(415, "image_type_unsupported");
  if (file.size > LARGEST) return refuse(413, "image_too_large");
  const name = `${crypto.randomUUID()}.${file.type.split("/")[1]}`;
  // showPicture has to decode the same way.
  const content = Buffer.from(await file.arrayBuffer()).toString("base64");
  call.store.set("picture", name, { owner: userOf(call), type: file.type, content } satisfies Picture);
  return { json: { url: `/uploads/${name}` } };
}

function showPicture({ store, params: [name = ""] }: Call): Answer {
  const kept = store.get<Picture>("picture", name);
  // Kept pictures come first; only a stranger's name without a record is painted, with arguments
  // drawn from the name alone.
  if (kept) return { bytes: Buffer.from(kept.content, "base64"), type: kept.type };
  if (!name.startsWith("stranger-")) return refuse(404, "not_found");
  return { bytes: paintDream(hash31(name), hash31(name) % 5), type: "image/png" };
}

/** What the user has uploaded himself: a foreign address could count who reads the post. */
export const ownPictures = (store: Store, user: string, images: unknown): string[] =>
  (asArray(images) ?? [])
    .flatMap((image) => asText(image) ?? [])
    .filter((image) => store.get<Picture>("picture", image.replace("/uploads/", ""))?.owner === user)
    .slice(0, MOST);

export const pictureRoutes = [
  route("POST", "/social/uploads/images", "user", takePicture),
  route("GET", "/uploads/([\\w.-]+)", "none", showPicture),
];
