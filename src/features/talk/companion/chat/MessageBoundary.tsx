import { Component, type PropsWithChildren } from "react";
import { AppText, Typography } from "@/ui";

/** A card that can't be drawn must not take the whole conversation with it, and that at every start: its words stay. */
export class MessageBoundary extends Component<PropsWithChildren<{ text: string }>, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError = () => ({ hasFailed: true });

  override render() {
    const { text, children } = this.props;
    return this.state.hasFailed ? <AppText style={Typography.styles.caption}>{text}</AppText> : children;
  }
}
