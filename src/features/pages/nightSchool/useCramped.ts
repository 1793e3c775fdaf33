import { useReadingWindow } from "@/ui";

const LEAST_HEIGHT = 560;

/** Small phones, large texts and an open keyboard leave room for the words alone. */
export function useCramped(keyboard = 0): boolean {
  const { height, readingScale } = useReadingWindow();
  return (height - keyboard) / readingScale < LEAST_HEIGHT;
}
