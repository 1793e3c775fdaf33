import { AESEncryptionKey, AESSealedData, aesDecryptAsync, aesEncryptAsync } from "expo-crypto";
import * as Keystore from "expo-secure-store";
import { once } from "@/core/async";
import { createLog } from "@/core/log";
import { openTextFile } from "./textFile";
import type { VlSecureStorage } from "./vlSecureStorage.types";

const KEY_NAME = "velmo.secure.key";
/** The file goes with a backup to the user's next iPhone, and would be lost there without its key. */
const OPTIONS = { keychainAccessible: Keystore.AFTER_FIRST_UNLOCK };
const log = createLog("secure");

/** Values grow past what a keystore takes, so only their key lies there; the values themselves are sealed in a file. */
const sealed = openTextFile("velmo-secure");

const encryptionKey = once(async () => {
  const text = await Keystore.getItemAsync(KEY_NAME, OPTIONS);
  const known = text && (await AESEncryptionKey.import(text, "base64").catch(() => null));
  if (known) return known;
  const key = await AESEncryptionKey.generate();
  await Keystore.setItemAsync(KEY_NAME, await key.encoded("base64"), OPTIONS);
  return key;
});

export const vlSecureStorage: VlSecureStorage | null = {
  async get(name) {
    const text = await sealed.getItem(name);
    if (text === null) return null;
    const key = await encryptionKey();
    try {
      return new TextDecoder().decode(await aesDecryptAsync(AESSealedData.fromCombined(text), key));
    } catch {
      log.warn(name, "is damaged, or was sealed with a key that is lost");
      return null;
    }
  },
  async set(name, value) {
    const data = await aesEncryptAsync(new TextEncoder().encode(value), await encryptionKey());
    await sealed.setItem(name, await data.combined("base64"));
  },
  remove: (name) => sealed.removeItem(name),
};
