import { afterAll, it } from "vitest";
import { closeBrowser, openWorld, timeOf, type World } from "./harness";

/** A test with a server and phones of its own, in the evening, when Velmo is awake. Those of a file run side by side. */
export function journey(name: string, travel: (world: World) => Promise<void>): void {
  it.concurrent(name, async () => {
    const world = await openWorld({ phoneTime: timeOf("21:30") });
    try {
      await travel(world);
    } catch (failure) {
      console.error("what the phones showed:", await world.photograph(name), await world.readScreens());
      throw failure;
    } finally {
      await world.close();
    }
  });
}

afterAll(closeBrowser);
