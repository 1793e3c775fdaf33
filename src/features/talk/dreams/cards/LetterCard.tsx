/*
 * Frames a letter as a message in the conversation; reading it and acting on it are left to
 * LetterView.
 */
import type { MessageCardProps } from "@/features/talk/cards/messageCards";
import { CardFrame } from "./CardFrame";
import { LetterView } from "./LetterView";
import type { StandinLetter } from "./types";

export default function LetterCard({ card, newestRef }: MessageCardProps<StandinLetter>) {
  return (
    <CardFrame newestRef={newestRef}>
      <LetterView letter={card} />
    </CardFrame>
  );
}
