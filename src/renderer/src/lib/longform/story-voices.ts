import { isChapterLine } from '#shared/utils/manuscript/chapters.ts';
import { parseChapterBody } from '#shared/utils/manuscript/spans.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { castVoice, effectiveProfile, speakerOf } from './cast.ts';
import type { LongformDraft, StoryTrack } from './draft.ts';
import { OWN_VOICE } from './story-spans.ts';

type Profiles = readonly Pick<VoiceProfile, 'id'>[];
type Story = Pick<LongformDraft, 'lines' | 'cast' | 'voice' | 'voiceCast'>;

/** The saved voice that stands for a name in the text, for an id, or for neither: then it is the story's own. */
export function resolveStoryVoice(
  story: Pick<Story, 'voice' | 'voiceCast'>,
  voice: string | null,
  profiles: Profiles,
): string | null {
  if (!voice) return story.voice;
  return castVoice(story.voiceCast, voice) || (profiles.some(({ id }) => id === voice) ? voice : story.voice);
}

const called = new WeakMap<StoryTrack, readonly (string | null)[]>();

/** The voices that speak in a line, null for its own. A line is read once, so that a key press costs no whole story. */
function calledVoices(line: StoryTrack): readonly (string | null)[] {
  let voices = called.get(line);
  if (!voices) {
    const spans = isChapterLine(line.text) ? [] : parseChapterBody(line.text);
    voices = [...new Set(spans.filter(({ text }) => text).map((span) => span.voice_id))];
    called.set(line, voices);
  }
  return voices;
}

/** Whether there is something to say, and a saved voice for all of it. */
export function storyVoicesReady(story: Story, profiles: Profiles): boolean {
  const saved = new Set(profiles.map(({ id }) => id));
  let spoken = false;
  for (const line of story.lines) {
    const own = isChapterLine(line.text) ? null : effectiveProfile(line, story.cast);
    if (own && !saved.has(own)) return false;
    for (const name of calledVoices(line)) {
      spoken = true;
      const isOwn = name === null || (name === OWN_VOICE && !castVoice(story.voiceCast, name));
      if (!saved.has(resolveStoryVoice(story, isOwn ? own : name, profiles) ?? '')) return false;
    }
  }
  return spoken;
}

/** The first line whose voice is no longer saved: its own, or that of its character. */
export function lineWithLostVoice(
  { lines, cast }: Pick<Story, 'lines' | 'cast'>,
  profiles: Profiles,
): { ownVoice: boolean; name: string | undefined } | undefined {
  const saved = new Set(profiles.map(({ id }) => id));
  const line = lines.find((one) => {
    const voice = isChapterLine(one.text) ? null : effectiveProfile(one, cast);
    return voice !== null && !saved.has(voice);
  });
  const speaker = line && cast.find(({ id }) => id === speakerOf(line));
  return line && { ownVoice: Boolean(line.profileId), name: speaker?.name };
}
