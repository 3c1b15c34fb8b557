import { createContext, use } from 'react';
import type { CastMember, StoryTrack } from '#page/lib/longform/draft.ts';
import type { VoiceProfile } from '#page/lib/voices/profile-requests.ts';
import type { LineCommand } from './lines/line-keys.ts';

/** What every line of a story needs to know and can have done. It stays the same while somebody types. */
export interface StoryBoard {
  cast: readonly CastMember[];
  profiles: readonly VoiceProfile[];
  globalSpeed: number;
  disabled: boolean;
  firstId: string | undefined;
  lastId: string | undefined;
  register: (id: string, field: HTMLTextAreaElement | null) => void;
  update: (id: string, patch: Partial<StoryTrack>) => void;
  remove: (id: string) => void;
  command: (id: string, command: LineCommand) => void;
}

export const StoryBoardContext = createContext<StoryBoard | null>(null);

export function useStoryBoard(): StoryBoard {
  const board = use(StoryBoardContext);
  if (!board) throw new Error('A line stands outside its story');
  return board;
}
