/** The phone's encrypted store. Every operation may fail; a value that is lost for good reads as null. */
export interface VlSecureStorage {
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
}
