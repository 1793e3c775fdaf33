import { createContext, useContext } from "react";

/** False inside a screen that stays mounted while another one is shown. */
export const ScreenShownContext = createContext(true);

/** For what moves without end: it rests while nobody sees it, or it would cost power all night. */
export const useScreenShown = (): boolean => useContext(ScreenShownContext);
