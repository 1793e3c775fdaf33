import { type ComponentRef, type RefObject, useImperativeHandle, useRef } from "react";
import type { ScrollView, View } from "react-native";
import { findTypedField } from "@/platform/keyboard";
import { Spacing } from "@/ui";

export interface MessageListHandle {
  /** Brings what was said last into view. */
  showNewest(): void;
}

/** What surrounds a part of a card: it shows that the part ends there. */
const EDGE = Spacing.lg;

type Box = ComponentRef<typeof View>;

const placeOf = (box: Box | null): Promise<{ top: number; bottom: number }> =>
  new Promise((resolve) => {
    if (!box) return resolve({ top: 0, bottom: 0 });
    box.measureInWindow((_x, top, _width, height) => resolve({ top, bottom: top + height }));
  });

/** Where a box lies in what scrolls, however far that has come just now. */
const placeIn = (content: Box | null | undefined, box: Box): Promise<{ top: number; bottom: number } | null> =>
  new Promise((resolve) => {
    if (!content) return resolve(null);
    box.measureLayout(
      content,
      (_x, top, _width, height) => resolve({ top, bottom: top + height }),
      () => resolve(null),
    );
  });

/** On a small phone the list may be lower than its last card: what matters of it stays in view. */
export function useNewestInView(handle: RefObject<MessageListHandle | null>) {
  const view = useRef<ComponentRef<typeof ScrollView>>(null);
  const frame = useRef<Box>(null);
  const end = useRef<Box>(null);
  /** What matters of the last card, while nothing was said since. */
  const newest = useRef<Box>(null);
  const contentHeight = useRef(0);

  /** The list in the window, and where its content begins there, however far it was scrolled. */
  async function findList() {
    const [list, last] = await Promise.all([placeOf(frame.current), placeOf(end.current)]);
    return { ...list, height: list.bottom - list.top, start: last.bottom - contentHeight.current };
  }

  async function showNewest(): Promise<void> {
    const part = newest.current && (await placeIn(view.current?.getInnerViewRef(), newest.current));
    const { height } = await findList();
    const [top, bottom] = part ? [part.top - EDGE, part.bottom + EDGE] : [0, 0];
    if (!part || contentHeight.current - top <= height) return view.current?.scrollToEnd({ animated: true });
    view.current?.scrollTo({ y: bottom - top > height ? top : bottom - height, animated: true });
  }

  /** Shows the field of a card that is typed in, when the keyboard has made the list lower. */
  async function showField(): Promise<void> {
    const [field, { top, bottom, height, start }] = await Promise.all([findTypedField(), findList()]);
    if (!field || (field.top >= top && field.bottom <= bottom)) return;
    const y = field.bottom > bottom ? field.bottom - start - height + Spacing.sm : field.top - start - Spacing.sm;
    view.current?.scrollTo({ y, animated: true });
  }

  useImperativeHandle(handle, () => ({ showNewest: () => void showNewest() }));
  const onContentSizeChange = (_width: number, height: number) => {
    contentHeight.current = height;
  };
  return { view, frame, end, newest, onContentSizeChange, showField };
}
