import { picturesOf } from "@/features/mind/dreams/diary/diaryStore";
import type { DreamEntry } from "@/features/mind/dreams/diary/types";
import { incrementCompanionMessages } from "@/features/mind/memory/messageCounter";
import { newMessage, nextMessageTime, velmoMessage } from "@/features/talk/chat/model/chatMessage";
import { appendChatMessages, changeChatMessages } from "@/features/talk/chat/model/chatStore";

/** A drawing is its own address, of thousands of characters: the diary keeps it, and the conversation doesn't. */
const isShort = (uri: string) => !uri.startsWith("data:");

/** The end of a message's id that tells a dream which was written down outside the conversation. */
const TOLD = "_dream_u";

/** Brings a painted dream into the conversation. */
export function tellDream(entry: DreamEntry): void {
  const { id: entryId, text, mood, panelCaptions = [] } = entry;
  const pictures = picturesOf(entry).map((uri, index) => ({ uri, caption: panelCaptions[index] ?? "" }));
  const kept = pictures.filter(({ uri }) => isShort(uri));
  const [toldAt, answeredAt] = [nextMessageTime(), nextMessageTime()];
  void appendChatMessages(
    { ...newMessage(toldAt), id: toldAt + TOLD, role: "user", text },
    velmoMessage(
      {
        id: `${answeredAt}_dream_a`,
        text: "梦帮你记进日记了，插画也画好了～",
        dreamRecord: {
          text,
          mood,
          imageUris: kept.map(({ uri }) => uri),
          panelCaptions: kept.map(({ caption }) => caption),
          entryId,
        },
      },
      answeredAt,
    ),
  );
  void incrementCompanionMessages(2);
}

/** When the diary is cleared: its dreams stand on cards too, and in the readings. What was said in the talk itself stays. */
export const clearToldDreams = (): Promise<boolean> =>
  changeChatMessages((list) => {
    const kept = list.filter(
      ({ id, dreamRecord, dreamInterpret }) => !dreamRecord && !dreamInterpret && !id?.endsWith(TOLD),
    );
    return kept.length < list.length ? kept : list;
  });
