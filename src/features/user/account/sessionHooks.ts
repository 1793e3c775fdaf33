/** What a change of the session moves in other features. They join at the start; a missing one has nothing to move. */
export interface SessionHooks {
  invalidateMemoryScope(): void;
  cancelPendingSyncPushes(): void;
  /** Registers the phone for push messages; never fails. */
  registerPushDevice(): Promise<void>;
  removeLegacyInsightCaches(): Promise<void>;
  /** Whether the phone may forget its last user for the next one. Joined by the screens: without them nobody can be asked. */
  confirmRemoval(next: "guest" | "user"): Promise<boolean>;
  /** Answers false when the former account's data could not be removed. */
  resetLocalAccountData(): Promise<boolean>;
  resetCloudConsentForAccountSwitch(): Promise<void>;
  /** Forgets the CBT-I programme of the session that ends. */
  resetCbtiMemory(): void;
  clearCbtiNotifications(): Promise<void>;
  mergeAuthProfileIntoLocal(profile: AuthProfile): Promise<void>;
  pullBootstrap(): Promise<boolean>;
  bootstrapSync(): Promise<void>;
  pushAllDomains(): Promise<void>;
  /** Sends what the server has not seen yet. */
  pushUnsent(): Promise<void>;
  /** The same for the garden, which has a way of its own. */
  sendWaitingPlants(): Promise<void>;
}

/** The account's name and picture, as a login or the server's profile names them. */
export interface AuthProfile {
  nickname?: string | null;
  avatarUrl?: string | null;
}

export const sessionHooks: Partial<SessionHooks> = {};

export function joinSession(hooks: Partial<SessionHooks>): void {
  Object.assign(sessionHooks, hooks);
}
