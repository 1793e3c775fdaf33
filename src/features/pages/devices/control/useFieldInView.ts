import { type ComponentRef, useEffect, useEffectEvent, useRef, useState } from "react";
import { Dimensions, type NativeScrollEvent, type NativeSyntheticEvent, type ScrollView } from "react-native";
import type { PagePart } from "@/features/nights/deviceKit/bringToTop";
import { subscribeKeyboard } from "@/platform/keyboard";

/** The room between a typed field and the keyboard. */
const ROOM = 24;
/** The room above what is brought to the top. */
const EDGE = 8;

interface FieldPlace {
  windowY: number;
  height: number;
}

/** Keeps the field that is typed in above the keyboard. */
export function useFieldInView() {
  const scrollView = useRef<ComponentRef<typeof ScrollView>>(null);
  const offset = useRef(0);
  /** The field that waits for the keyboard. */
  const waiting = useRef<FieldPlace | null>(null);
  const [keyboardHeight, setKeyboardHeight] = useState(0);
  /** A field asks a moment after its focus, by what it was handed then: the state of that time would say 0. */
  const covered = useRef(0);

  function reveal({ windowY, height }: FieldPlace, keyboard: number): void {
    const hidden = windowY + height + ROOM - (Dimensions.get("window").height - keyboard);
    if (hidden > 0) scrollView.current?.scrollTo({ y: offset.current + hidden, animated: true });
  }

  const follow = useEffectEvent((height: number) => {
    covered.current = height;
    setKeyboardHeight(height);
    if (height > 0 && waiting.current) reveal(waiting.current, height);
    waiting.current = null;
  });
  useEffect(() => subscribeKeyboard((height) => follow(height ?? 0)), []);

  return {
    keyboardHeight,
    scroll: {
      ref: scrollView,
      scrollEventThrottle: 16,
      onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
        offset.current = nativeEvent.contentOffset.y;
      },
    },
    toTop: () => scrollView.current?.scrollTo({ y: 0, animated: false }),
    bringToTop(part: PagePart) {
      const page = scrollView.current?.getInnerViewRef();
      if (page) part?.measureLayout(page, (_x, y) => scrollView.current?.scrollTo({ y: y - EDGE, animated: true }));
    },
    ensureFieldVisible(field: FieldPlace) {
      if (covered.current > 0) reveal(field, covered.current);
      else waiting.current = field;
    },
  };
}
