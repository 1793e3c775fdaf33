/*
 * Joins the user's profile and questionnaire to the app: what runs at the start, what is
 * synchronised, what is dropped at a reset, and which page is added. Profile and persona are
 * separate sync domains, each with its own way to collect, check, merge and apply its data.
 */
import { isWebPreview } from "@/core/buildSettings";
import type { Feature } from "@/core/feature";
import { willKeepQuiet } from "@/core/quiet";
import { asRecord } from "@/core/read";
import { refreshRemoteUserProfile } from "@/features/user/account/accountProfile";
import { byField } from "@/features/user/sync/merge";
import { openedPages, openPage } from "@/ui/pages";
import { createEmptyPersona } from "./personaOptions";
import { applyPersonaFromSync, loadSleepPersona, mustAskWhoTheUserIs } from "./personaStore";
import { dropPhotos } from "./photoFile";
import {
  applyProfileFromSync,
  defaultProfile,
  isProfileRecord,
  loadUserProfile,
  toSharedProfile,
} from "./profileStore";
import type { SleepPersona } from "./types";

/**
 * Adds the page name to the shared type, so that openPage accepts it; undefined means it takes no
 * parameters.
 */
declare module "@/ui/pages" {
  interface Pages {
    questionnaire: undefined;
  }
}

/**
 * Opens the questionnaire, but not above what the user is doing: whoever came back from the login to buy something is
 * asked next time.
 */
async function askWhoTheUserIs(): Promise<void> {
  // The checks run in turn and stop at the first that settles it, so a web preview does not even
  // load the persona.
  if (isWebPreview || !mustAskWhoTheUserIs(await loadSleepPersona()) || (await willKeepQuiet())) return;
  // Asked after the waiting is over, because a page may have been opened in the meantime.
  if (!openedPages().some(({ isOpen }) => isOpen)) openPage("questionnaire");
}

export const profile: Feature = {
  start: [refreshRemoteUserProfile, askWhoTheUserIs],
  domains: {
    profile: {
      collect: async () => toSharedProfile(await loadUserProfile()),
      accepts: isProfileRecord,
      shape: byField(defaultProfile),
      apply: applyProfileFromSync,
    },
    persona: {
      collect: loadSleepPersona,
      // Null is let through, since the shape allows for a user without answers.
      accepts: (data) => data === null || asRecord(data) !== undefined,
      shape: byField<SleepPersona | null>(createEmptyPersona()),
      apply: applyPersonaFromSync,
    },
  },
  reset: { forget: () => dropPhotos() },
  pages: { questionnaire: () => import("./QuestionnairePage") },
};
