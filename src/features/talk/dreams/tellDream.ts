import { picturesOf } from "@/features/mind/dreams/diary/diaryStore";
import type { DreamEntry } from "@/features/mind/dreams/diary/types";
import { incrementCompanionMessages } from "@/features/mind/memory/messageCounter";
import { newMessage, nextMessageTime } from "@/features/talk/chat/model/chatMessage";
import { appendChatMessages } from "@/features/talk/chat/model/chatStore";

/** A drawing is its own address, of thousands of characters: the diary keeps it, and the conversation doesn't. */
const isShort = (uri: string) => !uri.startsWith("data:");

/** Brings a painted dream into the conversation. */
export function tellDream(entry: DreamEntry): void {
  const { id: entryId, text, mood, panelCaptions = [] } = entry;
  const pictures = picturesOf(entry).map((uri, index) => ({ uri, caption: panelCaptions[index] ?? "" }));
  const kept = pictures.filter(({ uri }) => isShort(uri));
  const [toldAt, answeredAt] = [nextMessageTime(), nextMessageTime()];
  void appendChatMessages(
    { ...newMessage(toldAt), id: `${toldAt}_dream_u`, role: "user", text },
    {
      ...newMessage(answeredAt),
      id: `${answeredAt}_dream_a`,
      role: "ai",
      name: "Velmo",
      text: "梦帮你记进日记了，插画也画好了～",
      dreamRecord: {
        text,
        mood,
        imageUris: kept.map(({ uri }) => uri),
        panelCaptions: kept.map(({ caption }) => caption),
        entryId,
      },
    },
  );
  void incrementCompanionMessages(2);
}
