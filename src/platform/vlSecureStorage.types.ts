/** The phone's encrypted store. Every operation may fail. */
export interface VlSecureStorage {
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
}
