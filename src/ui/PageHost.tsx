import { type ComponentType, useEffect, useState } from "react";
import { createLog } from "@/core/log";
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
}

/** A page whose code comes when it is first drawn. React's own `lazy` shows it several times later. */
export function LoadedPage({ name, told, visible, onClose }: Props) {
  const [Page, setPage] = useState(() => loaded.get(name) ?? null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: tried again at each opening, not for a new way to close
  useEffect(() => {
    if (Page) return;
    void loadPage(name).then((page) => {
      if (page) return setPage(() => page);
      if (!visible) return;
      showToast("没有打开，请再试一次");
      onClose();
    });
  }, [name, visible]);
  return Page && <Page {...told} visible={visible} onClose={onClose} />;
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
