import { openPage } from "@/ui";
import { type PageName, type Pages, pageLoader } from "@/ui/pages";

/** Where a card leads; nothing while that place is still to come, and then the card isn't drawn. */
export type Way = (() => void) | undefined;

/** Those that need to be told nothing. */
type PlainPage = { [N in PageName]: Pages[N] extends undefined ? N : never }[PageName];

export const toPage = (name: PlainPage): Way => pageLoader(name) && (() => openPage(name));
