import { OTHER } from "./words/vocabulary";

const THREAT = new RegExp(
  `(?:${OTHER})(?:一?直?[说喊吼]|扬言)?[^,。，!！?？]{0,4}(?:要|想|会)(?:杀|砍|打死|弄死|掐死)了?我`,
  "u",
);

/** Somebody else means to harm the user, who then needs the police and no talk about ending his own life. */
export const isThreatened = (text: string): boolean => THREAT.test(text.normalize("NFKC"));
