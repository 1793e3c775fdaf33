/*
 * Turns the server's list of tracks into cards that a page can draw and a player can play. Each
 * raw entry is checked first, and one without an id, an address or leave to play yields no track.
 * The tracks that pass get full addresses, a cover and texts to fall back on. An answer that
 * failed ends in an empty list, and an empty list ends in one card without audio, so there is at
 * least one card to draw.
 */
import meditation from "@assets/sound-art/vl_home_tonight_meditation.jpg";
import morningCheckIn from "@assets/sound-art/vl_home_tonight_morning_checkin.jpg";
import sleepGoods from "@assets/sound-art/vl_home_tonight_sleep_goods.jpg";
import whiteNoise from "@assets/sound-art/vl_home_tonight_white_noise.jpg";
import type { ImageSourcePropType } from "react-native";
import { asListOf, asRecord, asText } from "@/core/read";
import { API_BASE_URL } from "@/features/user/account/apiConfig";
import { callServer } from "@/features/user/account/serverCall";

export interface SleepInterventionTrack {
  id: string;
  title: string;
  summary: string;
  code?: string;
  audioUrl: string;
  coverUrl?: string;
}

export interface SleepWaveCard {
  key: string;
  title: string;
  summary: string;
  image: ImageSourcePropType;
  /** The audio; none while there is nothing to hear yet. */
  audioUrl?: string;
  badge?: string;
}

const COVERS = [meditation, whiteNoise, sleepGoods, morningCheckIn];
export const FALLBACK_COVER: ImageSourcePropType = meditation;

export const AWAITING_UPLOAD: SleepWaveCard = {
  key: "awaiting-upload",
  title: "脑波干预",
  summary: "还没有启用的音频",
  image: FALLBACK_COVER,
  badge: "准备中",
};

function readTrack(value: unknown): SleepInterventionTrack | undefined {
  const track = asRecord(value);
  const [id, audioUrl] = [asText(track?.id), asText(track?.audioUrl)];
  // The flag has to be the boolean true: a missing flag or the text "true" keeps the track out.
  if (!id || !audioUrl || track?.playable !== true) return undefined;
  return {
    id,
    audioUrl,
    title: asText(track.title) ?? "",
    summary: asText(track.summary) ?? "",
    code: asText(track.code),
    coverUrl: asText(track.coverUrl),
  };
}

/** The empty list of a server that couldn't be asked: it may have audio all the same. */
export const NOT_READ: SleepInterventionTrack[] = [];

/** What the server has to play. Everybody may know. */
export async function fetchSleepInterventionTracks(): Promise<SleepInterventionTrack[]> {
  const answer = await callServer({ path: "/sleep-intervention/tracks", access: "none" });
  // An empty array is truthy, so an empty list that was read passes through as it is. NOT_READ
  // itself comes back only when the call failed or gave no list, and comparing by identity tells
  // the two apart.
  return (answer.ok && asListOf(asRecord(answer.data)?.tracks, readTrack)) || NOT_READ;
}

export function resolveSleepInterventionMediaUrl(raw: string | null | undefined): string | null {
  const address = raw?.trim() ?? "";
  if (/^https?:\/\//i.test(address)) return address;
  // With a base address set, "/a.mp3" is put behind it. "a.mp3", an empty text or a missing base
  // gives null.
  return address.startsWith("/") && API_BASE_URL ? `${API_BASE_URL}${address}` : null;
}

export function waveCardsOf(tracks: readonly SleepInterventionTrack[]): SleepWaveCard[] {
  // The place counts the incoming tracks, including those dropped below. With four covers, the
  // track at place 5 gets COVERS[1].
  const cards = tracks.flatMap(({ id, title, summary, code, ...media }, place): SleepWaveCard[] => {
    const audioUrl = resolveSleepInterventionMediaUrl(media.audioUrl);
    const cover = resolveSleepInterventionMediaUrl(media.coverUrl);
    const about = summary || "配合Velmo脑机枕收听";
    if (!audioUrl) return [];
    return [
      {
        key: id,
        title: title || "脑波干预",
        summary: code ? `${code} · ${about}` : about,
        image: cover ? { uri: cover } : (COVERS[place % COVERS.length] ?? FALLBACK_COVER),
        audioUrl,
      },
    ];
  });
  return cards.length ? cards : [AWAITING_UPLOAD];
}
