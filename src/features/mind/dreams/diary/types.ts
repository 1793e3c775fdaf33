/** One dream of the diary. What Velmo dreamt in the user's place stands there too, with an id that begins "standin-". */
export interface DreamEntry {
  id: string;
  /** YYYY-MM-DD; MM-DD where the dream was told in the conversation. */
  date: string;
  text: string;
  tags: string[];
  mood: string;
  /** The first picture. */
  imageUri?: string;
  imageUris?: string[];
  panelCaptions?: string[];
}

/** A dream without a name, as it drifts: three lines. */
export interface DreamBottleRecord {
  id: string;
  content: string;
  thrownAt: string;
  mood: string;
}

export interface DreamImageFrequency {
  key: string;
  name: string;
  count: number;
  percentage: number;
  relatedStress: string;
}

export interface DreamMapNode {
  id: string;
  name: string;
  count: number;
  relatedTo: string[];
}
