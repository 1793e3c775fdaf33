import type { Call } from "./http";

/** The one part "file" of a form. */
export async function readUpload({ raw, headers }: Call): Promise<File | null> {
  const upload = new Response(new Uint8Array(raw), { headers: { "Content-Type": headers["content-type"] ?? "" } });
  // The types of React Native know only how to fill a form.
  const form = (await upload.formData().catch(() => null)) as unknown as Map<string, unknown> | null;
  const file = form?.get("file");
  return file instanceof File ? file : null;
}
