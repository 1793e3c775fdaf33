import { route } from "./http";

/** Of the sound library that this server plays, too. */
const sound = (number: string) => `/UPLOAD/mp3/${number}.mp3`;

const TRACKS = [
  {
    id: "tide",
    title: "深夜潮汐",
    summary: "缓慢起伏的低频潮声",
    code: "LF-01",
    audioUrl: sound("0266"),
    playable: true,
  },
  { id: "brook", title: "林间涧流", summary: "", audioUrl: sound("0864"), playable: true },
  { id: "rain", title: "屋檐细雨", summary: "均匀的雨声，盖住零碎的响动", audioUrl: sound("1019"), playable: true },
  { id: "draft", title: "未发布", summary: "", audioUrl: "", playable: false },
];

/** What the brain-machine pillow's users hear in the evening. */
export const interventionTrackRoutes = [
  route("GET", "/sleep-intervention/tracks", "none", () => ({ json: { tracks: TRACKS } })),
];
