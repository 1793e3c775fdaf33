/** A bottle that the user threw into everybody's sea. */
export interface ThrownBottleRef {
  id: string;
  snippet: string;
  thrownAt: string;
  mood: string;
}

/** What a stranger answered to one of the user's bottles. */
export interface BottleEcho {
  id: string;
  bottleId: string;
  bottleSnippet: string;
  replyText: string;
  createdAt: string;
  read: boolean;
  source: "remote";
}

/** Both lists with the newest first. */
export interface BottleEchoState {
  thrown: readonly ThrownBottleRef[];
  echoes: readonly BottleEcho[];
  /** All that ever came, also what the list has let go: nothing is news twice. */
  seen: readonly string[];
}
