import { type ComponentType, type ReactNode, useEffect, useEffectEvent, useState } from "react";
import { createLog } from "@/core/log";
import { PageBoundary } from "./PageBoundary";
import {
  closePage,
  forgetPages,
  type OpenedPage,
  openedPages,
  type PageName,
  pageLoader,
  subscribePages,
} from "./pages";
import { showToast } from "./Toast";

const log = createLog("pages");
type AnyPage = ComponentType<{ visible: boolean; onClose: () => void }>;
const loaded = new Map<string, AnyPage>();

async function loadPage(name: string): Promise<AnyPage | null> {
  try {
    const page = (await pageLoader(name)?.())?.default as AnyPage | undefined;
    if (page) loaded.set(name, page);
    return page ?? null;
  } catch (failure) {
    log.warn(name, "could not be loaded", failure);
    return null;
  }
}

interface Props extends Pick<OpenedPage, "name" | "told"> {
  visible: boolean;
  onClose: () => void;
  /** What stands for a page that can't be loaded, if it has a place of its own and stays open. Any other one closes. */
  fallback?: ReactNode;
  /** Called once the page is drawn. */
  onDrawn?: () => void;
}

/** A page whose code comes when it is first drawn. React's own `lazy` shows it several times later. */
export function LoadedPage({ name, told, visible, onClose, fallback, onDrawn }: Props) {
  const [Page, setPage] = useState(() => loaded.get(name) ?? null);
  function giveUp() {
    showToast("没有打开，请再试一次");
    onClose();
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: tried again at each opening, not for a new way to close
  useEffect(() => {
    if (Page) return;
    void loadPage(name).then((page) => {
      if (page) setPage(() => page);
      else if (visible) giveUp();
    });
  }, [name, visible]);
  const tellDrawn = useEffectEvent(() => onDrawn?.());
  useEffect(() => {
    if (Page) tellDrawn();
  }, [Page]);
  return (
    Page && (
      <PageBoundary name={name} visible={visible} fallback={fallback} onFail={fallback ? undefined : giveUp}>
        <Page {...told} visible={visible} onClose={onClose} />
      </PageBoundary>
    )
  );
}

/** Where the pages live that open above the shell; stands once beside its content. */
export function PageHost() {
  const [pages, setPages] = useState(openedPages);
  useEffect(() => {
    const follow = () => setPages(openedPages());
    follow();
    const release = subscribePages(follow);
    return () => {
      release();
      forgetPages();
    };
  }, []);
  return pages.map(({ name, told, isOpen }) => (
    <LoadedPage key={name} name={name} told={told} visible={isOpen} onClose={() => closePage(name as PageName)} />
  ));
}
