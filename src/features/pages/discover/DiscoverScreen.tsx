/*
 * Draws the discover tab: the cards as the head of a list, and below them the feed's rows.
 * Visibility drives the work: each showing refreshes the bottle echoes, listens for requests from
 * elsewhere and loads the feed. The feed lives in a shared state that loadFeed fills, useFeed
 * reads and forgetFeed clears when the screen is unmounted. The exported wrapper mounts all this
 * at the first visit and keeps it mounted afterwards.
 */
import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useStored } from "@/core/useStored";
import { openNightEntry } from "@/features/mind/cbti/openNightEntry";
import { PictureEasel } from "@/features/play/social/posts/PictureEasel";
import { sleepSquad } from "@/features/play/social/squad/squadStore";
import { consumeDiscoverIntent, subscribeDiscoverIntent } from "@/features/talk/intents";
import { sleepPersona } from "@/features/user/profile/personaStore";
import { userProfile } from "@/features/user/profile/profileStore";
import { H5SectionHeader, H5TabHeader, IconButton, Layout, openPage, PageList, type PageProps, Spacing } from "@/ui";
import { BottleStrip } from "./bottles/BottleStrip";
import { refreshBottleEchoes } from "./bottles/refreshEchoes";
import { feedRows } from "./feed/feedRows";
import { forgetFeed, useFeed } from "./feed/feedState";
import { loadFeed } from "./feed/loadFeed";
import { DiscoverLastNightCard } from "./lastNight/DiscoverLastNightCard";
import { applyDiscoverIntent, openBlankPublisher, openBottleSheet, shareLastNightStory } from "./requests";
import { SquadCard } from "./squad/SquadCard";
import { useDiscoverCircadian } from "./useDiscoverCircadian";

/** Above the feed: last night, the week's circle, the bottles. */
function Cards({ isActive }: { isActive: boolean }) {
  const layout = useDiscoverCircadian();
  const { sleepType } = useStored(userProfile);
  // Handed to the squad card as its refreshKey, which ties the card to news that arrives with the
  // feed.
  const squadNews = useFeed((feed) => feed.squadNews);
  return (
    <>
      <H5TabHeader
        eyebrow={layout.bannerTitle}
        title="发现"
        isIcon
        trailing={<IconButton icon="user" accessibilityLabel="我的zu" onPress={() => openPage("myMoments")} />}
      />
      <DiscoverLastNightCard
        isActive={isActive}
        onShare={shareLastNightStory}
        onOpenSleepEntry={() => openNightEntry()}
      />
      <H5SectionHeader title="今晚玩法" />
      <View style={styles.games}>
        <SquadCard
          sleepType={sleepType}
          mainConcern={useStored(sleepPersona)?.mainConcern}
          isActive={isActive}
          refreshKey={squadNews}
          onOpenDetail={() => openPage("sleepSquad")}
          onRequireLogin={() => openPage("settings")}
        />
        <BottleStrip
          layout={layout}
          isActive={isActive}
          onOpenBottle={() => openBottleSheet("write")}
          onQuickPick={() => openBottleSheet("pick")}
          onOpenEchoes={() => openPage("bottleEchoes")}
        />
      </View>
      <H5SectionHeader title="朋友圈" subtitle={layout.feedSubtitle} action="发布" onAction={openBlankPublisher} />
    </>
  );
}

function Discover({ visible }: PageProps<"discover">) {
  // The list's bottom padding is the inset plus 120, so an inset of 34 gives 154. It overrides the
  // general padding at the bottom alone.
  const insets = useSafeAreaInsets();
  const profile = useStored(userProfile);
  // Only the id is picked, so joining, leaving or changing a circle reloads the feed below, while
  // other changes within the circle don't.
  const circle = useStored(sleepSquad, ({ squad }) => squad?.id);
  const feed = useFeed((whole) => whole);

  useEffect(() => {
    // While hidden there is no subscription: the cleanup of the last showing has ended it.
    if (!visible) return;
    void refreshBottleEchoes();
    // A request that came while the tab was hidden waits on its bus until now.
    // Who asks also leads here, which closes the pages that lie open: what is asked for opens after that.
    return subscribeDiscoverIntent(() =>
      queueMicrotask(() => {
        // The request is taken inside the microtask, not when the bus calls. If two calls are
        // queued for one request, the first takes it and the second finds nothing, hence the
        // check.
        const intent = consumeDiscoverIntent();
        if (intent) applyDiscoverIntent(intent);
      }),
    );
  }, [visible]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: own posts carry the profile, and a circle brings its members' posts
  useEffect(() => {
    // Runs at each showing and, while shown, at each change of profile or circle. Only the pull
    // passes "refresh".
    if (visible) void loadFeed();
  }, [visible, profile, circle]);
  // forgetFeed is returned as the cleanup, not called: it runs when the screen is unmounted, not
  // when the tab is hidden.
  useEffect(() => forgetFeed, []);

  return (
    <>
      <PageList
        rows={feedRows(feed)}
        onRefresh={() => void loadFeed("refresh")}
        isRefreshing={feed.isRefreshing}
        contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + 120 }]}
      >
        <Cards isActive={visible} />
      </PageList>
      <PictureEasel />
    </>
  );
}

/** The tab that joins people who sleep badly. Nothing is drawn, nor asked for, before the first visit. */
export default function DiscoverScreen(props: PageProps<"discover">) {
  const [isVisited, setVisited] = useState(props.visible);
  // The flag only ever turns true, so hiding the tab keeps its state and scroll position. The
  // second condition keeps this set during rendering from repeating without end.
  if (props.visible && !isVisited) setVisited(true);
  return isVisited ? <Discover {...props} /> : null;
}

const styles = StyleSheet.create({
  content: { padding: Spacing.lg, ...Layout.column },
  games: { gap: Spacing["2xl"], marginBottom: Spacing.lg },
});
