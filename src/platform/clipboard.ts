/*
 * Copies text to the system clipboard, dropping the library's result.
 */
import { setStringAsync } from "expo-clipboard";

export async function copyText(text: string): Promise<void> {
  await setStringAsync(text);
}
