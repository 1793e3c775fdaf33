import { openPage } from "@/ui";
import type { PageName, Pages } from "@/ui/pages";

/** The pages that need to be told nothing. */
type PlainPage = { [N in PageName]: Pages[N] extends undefined ? N : never }[PageName];

export const toPage = (name: PlainPage) => () => openPage(name);
