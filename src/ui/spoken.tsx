import { useEffect, useRef } from "react";
import { AccessibilityInfo, Platform, type TextProps, View, type ViewProps } from "react-native";
import { AppText } from "./reading/AppText";

/** A picture that says in words what it shows. A screen reader stops there once, whatever it is made of. */
export const Figure = ({ label, ...view }: ViewProps & { label: string }) => (
  <View accessible role="img" aria-label={label} {...view} />
);

/** How a chosen button says that it is: browsers read the first, phones only know the second. */
export const choiceState = (isChosen: boolean) => ({ "aria-pressed": isChosen, "aria-selected": isChosen });

interface LiveProps extends TextProps {
  children: string;
  urgent?: boolean;
  /** It stands there from the beginning: only its changes are news. */
  standing?: boolean;
}

/** A text that is read out by itself when it comes or changes. iPhones don't do that: there the app says it. */
export function LiveText({ children, urgent = false, standing = false, ...text }: LiveProps) {
  const said = useRef(standing ? children : "");
  useEffect(() => {
    if (said.current === children) return;
    said.current = children;
    if (Platform.OS === "ios") AccessibilityInfo.announceForAccessibility(children);
  }, [children]);
  return (
    <AppText role={urgent ? "alert" : "status"} aria-live={urgent ? "assertive" : "polite"} {...text}>
      {children}
    </AppText>
  );
}
