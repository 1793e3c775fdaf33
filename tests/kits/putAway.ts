import { afterEach } from "vitest";

/** What one test has drawn must not live on in the next, nor hear how a test puts its clock and its phone right again. */
if (typeof document !== "undefined") {
  const { cleanup } = await import("@testing-library/react");
  afterEach(cleanup);
}
