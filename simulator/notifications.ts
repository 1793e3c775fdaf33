import { createEmitter } from "@/core/emitter";

export interface Planned {
  id: string;
  title: string;
  body: string;
  data?: Record<string, unknown>;
  channel?: string;
  when: { at: number } | { hour: number; minute: number };
}

type Tap = { id: string; data: Record<string, unknown> };

const KEY = "phone.notifications";

/** The phone's own list, which outlives the app: kept where the page can find it after a restart. */
export function createNotifications() {
  const storage = typeof sessionStorage === "undefined" ? undefined : sessionStorage;
  const planned = new Map<string, Planned>(JSON.parse(storage?.getItem(KEY) ?? "[]"));
  const taps = createEmitter<[Tap]>();
  let isAllowed = true;
  let waitingTap: Tap | undefined;
  const save = () => storage?.setItem(KEY, JSON.stringify([...planned]));

  return {
    allowed: () => isAllowed,
    allow(next: boolean) {
      isAllowed = next;
    },
    plan(notification: Planned) {
      planned.set(notification.id, notification);
      save();
    },
    cancel(id: string) {
      planned.delete(id);
      save();
    },
    pending: (): Planned[] => [...planned.values()],
    /** Shows it now and taps it; one that comes every day stays planned. */
    tap(id: string) {
      const notification = planned.get(id);
      if (!notification) return;
      if ("at" in notification.when) planned.delete(id);
      save();
      waitingTap = { id, data: notification.data ?? {} };
      taps.emit(waitingTap);
    },
    subscribe(listener: (tap: Tap) => void): () => void {
      if (waitingTap) listener(waitingTap);
      waitingTap = undefined;
      return taps.subscribe((tap) => {
        waitingTap = undefined;
        listener(tap);
      });
    },
  };
}
