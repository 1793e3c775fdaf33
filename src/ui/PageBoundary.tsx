import { Component, type ReactNode } from "react";
import { createLog } from "@/core/log";

interface Props {
  name: string;
  /** Each opening tries again. */
  visible: boolean;
  /** Stands in the page's place meanwhile. */
  fallback?: ReactNode;
  /** It failed while the user had it before him. */
  onFail?: () => void;
  children: ReactNode;
}

const log = createLog("pages");

/** What can't be drawn must not take the whole app with it, and that at every start: one odd record is enough. */
export class PageBoundary extends Component<Props, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  override componentDidCatch(failure: unknown) {
    const { name, visible, onFail } = this.props;
    log.warn(name, "could not be drawn", failure);
    if (visible) onFail?.();
  }

  override componentDidUpdate(before: Props) {
    if (this.props.visible && !before.visible && this.state.hasFailed) this.setState({ hasFailed: false });
  }

  override render() {
    return this.state.hasFailed ? this.props.fallback : this.props.children;
  }
}
