const RETRY_MS = 1000;
/** How long to wait after a failed build: each says so in the terminal. */
const MENDING_MS = 15_000;
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Has the app built, as a phone does: that way the builder tells how far it is. Answers what went wrong. */
async function build(address: string, tell: (percent: number) => void): Promise<string> {
  const answer = await fetch(address, { headers: { Accept: "multipart/mixed" } });
  const parts = answer.body?.pipeThrough(new TextDecoderStream()).getReader();
  let failure = "";
  for (;;) {
    const { value, done } = (await parts?.read()) ?? { done: true };
    if (done) break;
    const [, percent] = /.*"percent":(\d+)/s.exec(value.slice(-1000)) ?? [];
    if (percent) tell(Number(percent));
    if (failure || /X-Http-Status: [45]/i.test(value)) failure += value;
  }
  if (!failure && answer.ok) return "";
  // The first line names the place; the terminal shows it.
  const [, message = "The terminal says why."] = /"message":\s*"((?:[^"\\]|\\[^n])*)/.exec(failure) ?? [];
  return message;
}

const comeBack = () => new Promise((resolve) => addEventListener("focus", resolve, { once: true }));

/** Resolves once the app can be opened. A failed build is tried again, at once when somebody comes back from mending it. */
export async function whenBuilt(tell: (percent: number, failure: string) => void): Promise<void> {
  for (;;) {
    const page = await fetch("/app").catch(() => null);
    const [, address] = /<script src="([^"]+)"/.exec(page?.ok ? await page.text() : "") ?? [];
    const failure = address && (await build(address, (percent) => tell(percent, "")).catch(String));
    if (failure === "") return;
    if (failure) tell(0, failure);
    await (failure ? Promise.race([comeBack(), wait(MENDING_MS)]) : wait(RETRY_MS));
  }
}
