import { useEffect, useRef } from "react";
import { AccessibilityInfo, Platform, View, type ViewProps } from "react-native";
import { AppText, type AppTextProps } from "./reading/AppText";

/** A picture that says in words what it shows. A screen reader stops there once, whatever it is made of. */
export const Figure = ({ label, ...view }: ViewProps & { label: string }) => (
  <View accessible role="img" aria-label={label} {...view} />
);

/** How a chosen button says that it is: browsers read the first, phones only know the second. */
export const choiceState = (isChosen: boolean) => ({ "aria-pressed": isChosen, "aria-selected": isChosen });

interface LiveProps extends AppTextProps {
  children: string;
  urgent?: boolean;
  /** The text stands there from the beginning: only its changes are news. */
  standing?: boolean;
  /** What stands below the text and must be heard at once, too. */
  more?: string;
}

/** A text that is read out by itself when it comes or changes. iPhones don't do that: there the app says it. */
export function LiveText({ children, urgent = false, standing = false, more, ...text }: LiveProps) {
  const news = more ? `${children}。${more}` : children;
  const said = useRef(standing ? news : "");
  useEffect(() => {
    if (said.current === news) return;
    said.current = news;
    if (Platform.OS === "ios") AccessibilityInfo.announceForAccessibility(news);
  }, [news]);
  return (
    <AppText
      role={urgent ? "alert" : "status"}
      aria-live={urgent ? "assertive" : "polite"}
      aria-label={more && news}
      {...text}
    >
      {children}
    </AppText>
  );
}
