import { hearStings } from "./hearTalk";

/** Nearly all grave questions sound so, and one of six light ones that use the same words. */
const LEAST = 0.3;
/** Where she can say something kind, it must be as grave as this to say nothing. */
const LEAST_OF_KIND = 0.5;
const LATELY = 2;

/**
 * What no friend decides in two words from afar: body and medicine, drink, driving, money, work, marriage, whether somebody loves him,
 * what is cruel or forbidden. Who spoke of it a moment ago may still mean it: "头孢吃了", "能喝不".
 */
export const isWeighty = (told: readonly string[], isKind = false): boolean =>
  [told.slice(-1), told.slice(-LATELY)].some(
    (said) => hearStings(said.join("，")).settled >= (isKind ? LEAST_OF_KIND : LEAST),
  );
