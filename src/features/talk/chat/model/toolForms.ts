import { asRecord, type JsonRecord } from "@/core/read";
import { createStoredState } from "@/core/storedState";
import { useStored } from "@/core/useStored";
import { kv } from "@/platform/kv";

type Forms = Readonly<Record<string, JsonRecord>>;

/**
 * What the forms of open cards are filled with, by the cards' ids. Half-typed words stay on the phone: nobody has sent them,
 * and no ear has heard them yet.
 */
export const toolForms = createStoredState<Forms>({
  key: "@velmo_tool_forms",
  storage: kv,
  follows: "account",
  empty: () => ({}),
  decode: (stored) => asRecord(stored) as Forms | undefined,
});

export const useToolForm = (id = ""): JsonRecord | undefined => useStored(toolForms, (forms) => asRecord(forms[id]));

/** `openCards`: whatever others were filled with goes. */
export const fillToolForm = (id: string, filled: JsonRecord, openCards: readonly string[]): Promise<boolean> =>
  toolForms.change((forms) =>
    Object.fromEntries([...Object.entries(forms).filter(([known]) => openCards.includes(known)), [id, filled]]),
  );

export const emptyToolForm = (id: string): Promise<boolean> =>
  toolForms.change((forms) => {
    const { [id]: gone, ...others } = forms;
    return gone ? others : forms;
  });
