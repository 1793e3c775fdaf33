import { type RefObject, useEffect, useRef } from "react";
import type { TextField } from "@/ui";

/** An Android asks for a window that stands. */
const FOCUS_MS = 350;

/** The field in which one types at once: the keyboard comes with the sheet. */
export function useOpenField(visible: boolean): RefObject<TextField | null> {
  const field = useRef<TextField>(null);
  useEffect(() => {
    if (!visible) return;
    const timer = setTimeout(() => field.current?.focus(), FOCUS_MS);
    return () => clearTimeout(timer);
  }, [visible]);
  return field;
}
