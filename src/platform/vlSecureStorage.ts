import { AESEncryptionKey, AESSealedData, aesDecryptAsync, aesEncryptAsync } from "expo-crypto";
import * as Keystore from "expo-secure-store";
import { SQLiteStorage } from "expo-sqlite/kv-store";
import type { VlSecureStorage } from "./vlSecureStorage.types";

const KEY_NAME = "velmo.secure.key";

/** Values grow past what a keystore takes, so only their key lies there; the values themselves are sealed in a file. */
const sealed = new SQLiteStorage("velmo-secure");
let opening: Promise<AESEncryptionKey> | undefined;

async function openKey(): Promise<AESEncryptionKey> {
  const options = { keychainAccessible: Keystore.AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY };
  const known = await Keystore.getItemAsync(KEY_NAME, options);
  if (known) return AESEncryptionKey.import(known, "base64");
  const key = await AESEncryptionKey.generate();
  await Keystore.setItemAsync(KEY_NAME, await key.encoded("base64"), options);
  return key;
}

function encryptionKey(): Promise<AESEncryptionKey> {
  opening ??= openKey().catch((failure) => {
    opening = undefined;
    throw failure;
  });
  return opening;
}

export const vlSecureStorage: VlSecureStorage | null = {
  async get(name) {
    const text = await sealed.getItem(name);
    if (text === null) return null;
    const plain = await aesDecryptAsync(AESSealedData.fromCombined(text), await encryptionKey());
    return new TextDecoder().decode(plain);
  },
  async set(name, value) {
    const data = await aesEncryptAsync(new TextEncoder().encode(value), await encryptionKey());
    await sealed.setItem(name, await data.combined("base64"));
  },
  remove: (name) => sealed.removeItem(name),
};
