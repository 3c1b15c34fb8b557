/*
 * Draws the small picture beside a voice's name: a portrait for a saved voice, sparkles for a
 * preset and a person for the rest.
 */
import { Sparkles, UserRound } from 'lucide-react';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import type { VoiceChoice } from './voice-choices.ts';

/** Tells the kinds of voices apart, and saved ones by their portraits. */
export function VoiceIcon({ choice: { kind, profile } }: { choice: VoiceChoice }) {
  // Goes by the profile itself, not by `kind`, since the portrait needs its name and image.
  if (profile)
    return <ProfileAvatar name={profile.name} imageUrl={profile.image_url} className="size-5 text-[0.5rem]" />;
  const Glyph = kind === 'preset' ? Sparkles : UserRound;
  return (
    <span aria-hidden className="grid size-5 shrink-0 place-items-center">
      <Glyph className={kind === 'preset' ? 'size-3.5 text-primary-ink' : 'size-3.5 text-icon-muted'} />
    </span>
  );
}
