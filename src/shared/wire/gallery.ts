import type { ListPage } from './list-page.ts';

/** A ready-made designed voice of the backend's large catalogue. */
export interface ArchetypeVoice {
  id: string;
  name: string;
  /** See `ArchetypeIcon`. */
  icon?: string;
  instruct: string;
  /** A language's name. */
  language?: string;
  /** The id of an `ArchetypeCategory`. */
  use_case?: string;
}

/** A voice that somebody shares: a design, told by its tags, or a recording with what it says. */
export interface CommunityItem {
  id: string;
  /** "preset" for a design. */
  type: string;
  name: string;
  instruct?: string;
  audio?: { ref_text?: string };
  author?: string;
  license?: string;
  language?: string;
  /** The id of one of the page's `packs`. */
  pack?: string;
  /** The day, as "2026-12-31". */
  added_at?: string;
  _source_repo?: string;
  /** The same, as older catalogues name it. */
  source?: string;
}

export interface CommunityPage extends ListPage<CommunityItem> {
  packs?: { id: string; name: string; description?: string; count: number }[];
  languages?: string[];
}

/** A recording that a person brought along; voices can be made of it. */
export interface ImportedVoice {
  id: string;
  name: string;
  /** In seconds. */
  duration: number;
  character?: string;
  description?: string;
}

/** A film found on the web. */
export interface FoundFilm {
  video_id: string;
  title: string;
  /** Seconds, as text. */
  duration?: string;
}

/** A voice that the backend knows by heart: a starting point, or a demo with a clip and a script. */
export interface PersonalityPreset {
  id: string;
  name: string;
  description?: string;
  is_demo?: boolean;
  instruct?: string;
  /** A path of the backend. */
  preview_url?: string;
  script?: string;
  attrs?: Record<string, string>;
  language?: string;
}

/** What ready-made voices are good for. */
export interface ArchetypeCategory {
  id: string;
  name: string;
}

/** The saved voice that something was made into. */
export interface KeptVoice {
  profile_id: string;
  name: string;
}

/** The same of a voice that came in a file. */
export interface UnpackedVoice {
  id: string;
  name: string;
  verified_own_voice: boolean;
}

export interface FoundFilms {
  results: FoundFilm[];
}

/** Pictures for a voice. */
export interface FoundPictures {
  /** The data are a JPEG file, in Base64. */
  images: { data: string; title: string }[];
  /** The backend has made the pictures up, whatever the name. */
  painted?: boolean;
}

/** The details of a voice that a description tells. */
export interface ReadDescription {
  attrs?: Readonly<Record<string, string>>;
  /** The words that have set a detail, and the others. */
  matched?: unknown[];
  unmatched?: string[];
}

/** Where a voice can be shared. */
export interface SubmitAddress {
  url: string;
}
