import { createEmitter } from "@/core/emitter";
import { createLog } from "@/core/log";
import { generateDreamIllustration } from "@/features/mind/ai/dreamIllustration";
import { persistDreamImageUris } from "@/features/mind/dreams/pictures/pictureFiles";
import { captureMemoryScope, isMemoryScopeCurrent } from "@/features/mind/memory/memoryScope";
import { hearDanger } from "@/features/talk/chat/routing/dangerEar";
import { hearWithSecondEar } from "@/features/talk/chat/routing/secondEar";
import { isApiEnabled } from "@/features/user/account/apiConfig";
import { filePictures, fileRecording, pictureEntryId, recording } from "./recording";

const log = createLog("DreamRecorder");

/** What is being painted, or why nothing came of it. */
export interface Painting {
  /** The dream's id. */
  readonly id: string;
  readonly status: string;
  readonly isAtWork: boolean;
}

const NONE: Painting = { id: "", status: "", isAtWork: false };
const changes = createEmitter();
let painting = NONE;
let scope = captureMemoryScope();

export const subscribePainting = changes.subscribe;
export const currentPainting = (): Painting => (isMemoryScopeCurrent(scope) ? painting : NONE);

function show(next: Painting): void {
  painting = next;
  changes.emit();
}

const NOT_PAINTED = "梦已经记进日记了，这个梦先不画。";

/** The dream is safe in the diary before the first picture is asked for. Minutes may pass, and the page may be long gone. */
export async function paintDream(): Promise<void> {
  const { id, text, mood, tags } = recording.get();
  const dream = text.trim();
  if (!dream || (currentPainting().isAtWork && painting.id === id)) return;
  const mine = captureMemoryScope();
  scope = mine;
  // Another dream's run goes on unseen.
  let last = { id, status: "Velmo正在读懂你的梦…", isAtWork: true };
  show(last);
  const say = (status: string, isAtWork = true) => {
    // After the run's end, as when the dream isn't to be painted, the painter may still tell of his next picture.
    if (painting !== last || !last.isAtWork || !isMemoryScopeCurrent(mine)) return;
    last = { id, status, isAtWork };
    show(last);
  };

  const isInDanger = hearDanger(dream, "dream");
  if (!(await fileRecording())) return say("还没存下来，手机大概满了。字都在，先别关。", false);
  if (isInDanger) return say(NOT_PAINTED, false);
  const stop = () => say(NOT_PAINTED, false);
  const secondEar = hearWithSecondEar(dream, "dream", stop);
  void secondEar.then((isHeard) => isHeard && stop());
  try {
    if (isApiEnabled()) say("正在连接Velmo云端…");
    const { panels } = await generateDreamIllustration(dream, mood, tags, Date.now(), (position, count, caption) =>
      say(`正在绘制第 ${position}/${count} 幅：${caption}`),
    );
    if (!panels.length) throw new Error("no panels");
    if ((await secondEar) || !last.isAtWork || !isMemoryScopeCurrent(mine)) return;
    say("正在保存插画到手机本地…");
    const uris = panels.map(({ imageUri }) => imageUri);
    const entryId = pictureEntryId(id);
    const pictures = await persistDreamImageUris(uris, entryId);
    if (!isMemoryScopeCurrent(mine)) return;
    const captions = panels.map(({ caption }) => caption);
    if (!(await filePictures(id, entryId, pictures, captions))) throw new Error("not stored");
    say("", false);
  } catch (failure) {
    log.warn("生成插画失败:", failure);
    say("生成失败，请稍后再试", false);
  }
}
