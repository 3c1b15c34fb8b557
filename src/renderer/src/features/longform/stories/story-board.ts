import { createContext, use } from 'react';
import type { CastMember } from '#page/lib/longform/draft.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import type { LineCommands } from './lines/use-line-commands.ts';
import type { LinePreviews } from './lines/use-line-previews.ts';

/** What every line of a story needs to know and can have done. It stays the same while somebody types. */
export interface StoryBoard {
  cast: readonly CastMember[];
  profiles: readonly VoiceProfile[];
  globalSpeed: number;
  disabled: boolean;
  firstId: string | undefined;
  lastId: string | undefined;
  commands: LineCommands;
  previews: LinePreviews;
}

export const StoryBoardContext = createContext<StoryBoard | null>(null);

export function useStoryBoard(): StoryBoard {
  const board = use(StoryBoardContext);
  if (!board) throw new Error('A line stands outside its story');
  return board;
}
