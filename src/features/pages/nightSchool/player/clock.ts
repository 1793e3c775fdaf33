/** Time as a class counts it. */
export interface ClassClock {
  now(): number;
  /** Calls once after so many milliseconds; the returned function takes that back. */
  after(ms: number, call: () => void): () => void;
}

interface Timer {
  due: number;
  call(): void;
  id?: ReturnType<typeof setTimeout>;
}

/** Stands still while it is held: whoever takes a phone call misses no line. */
export class PausingClock implements ClassClock {
  private readonly timers = new Set<Timer>();
  private heldAt: number | null = null;
  private lost = 0;

  now(): number {
    return (this.heldAt ?? Date.now()) - this.lost;
  }

  after(ms: number, call: () => void): () => void {
    const timer: Timer = { due: this.now() + ms, call };
    this.timers.add(timer);
    if (this.heldAt === null) this.wind(timer);
    return () => {
      clearTimeout(timer.id);
      this.timers.delete(timer);
    };
  }

  private wind(timer: Timer): void {
    const ring = () => {
      this.timers.delete(timer);
      timer.call();
    };
    timer.id = setTimeout(ring, timer.due - this.now());
  }

  hold(): void {
    if (this.heldAt !== null) return;
    this.heldAt = Date.now();
    for (const { id } of this.timers) clearTimeout(id);
  }

  go(): void {
    if (this.heldAt === null) return;
    this.lost += Date.now() - this.heldAt;
    this.heldAt = null;
    for (const timer of this.timers) this.wind(timer);
  }
}
