import { openTextFile } from "./textFile";

/** The phone's key-value store. A long history passes the 2 MB that other stores of Android can read back. */
export const kv = openTextFile("velmo-kv");
