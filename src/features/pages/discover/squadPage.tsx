/*
 * Joins the circle's sheet to the rest of the app: the user's sleep type and concern come from
 * stored profile data, the posts from the tab's feed, and the sheet's ways out become page
 * changes.
 */
import { useStored } from "@/core/useStored";
import { sleepPersona } from "@/features/user/profile/personaStore";
import { userProfile } from "@/features/user/profile/profileStore";
import { openPage, type PageProps } from "@/ui";
import { useFeed } from "./feed/feedState";
import { openBlankPublisher, shareLastNightStory } from "./requests";
import { SquadSheet } from "./squad/SquadSheet";

/** This week's circle. */
export default function SquadPage({ visible, onClose }: PageProps<"sleepSquad">) {
  const { sleepType } = useStored(userProfile);
  const posts = useFeed((feed) => feed.posts);
  // Wraps a way out so that this page closes before the next one opens. The login is not wrapped,
  // so the page stays open beneath the settings.
  const then = (open: () => void) => () => {
    onClose();
    open();
  };
  return (
    <SquadSheet
      visible={visible}
      onClose={onClose}
      sleepType={sleepType}
      mainConcern={useStored(sleepPersona)?.mainConcern}
      feedPosts={posts}
      onRequireLogin={() => openPage("settings")}
      onShareLastNight={then(shareLastNightStory)}
      onPublish={then(openBlankPublisher)}
      onOpenMyGalaxy={then(() => openPage("myMoments"))}
    />
  );
}
