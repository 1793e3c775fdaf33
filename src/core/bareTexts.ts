import type { ListedStorage } from "./storedState";

/** The same storage, for texts that lie there as they are and not as JSON. */
export const bareTexts = (storage: ListedStorage): ListedStorage => ({
  async getItem(key) {
    const text = await storage.getItem(key);
    return text === null ? null : JSON.stringify(text);
  },
  setItem: (key, text) => storage.setItem(key, String(JSON.parse(text))),
  removeItem: (key) => storage.removeItem(key),
  getAllKeys: () => storage.getAllKeys(),
});
