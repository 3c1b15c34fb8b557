/*
 * Has the unsaved greeting spoken by the backend and plays the result. A click goes through the
 * shared run function, takes the synthesis slot, requests the recording and gives the slot back.
 * The recording is held as a blob, whose object URL feeds the player. Leaving the page aborts a
 * request still under way.
 */
import { ArrowRight, Play } from 'lucide-react';
import { useEffect, useId, useRef, useState } from 'react';
import type { TwilioTest } from '#shared/wire/telephony.ts';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { acquireSynthesis } from '#page/lib/audio/synthesis-slot.ts';
import { useObjectUrl } from '#page/lib/hooks/use-object-url.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { hearGreeting } from './telephony-api.ts';
import type { SetupActions } from './use-setup-actions.ts';
import { WorkButton } from './work-button.tsx';

/** The greeting as callers will hear it, before anybody calls and before it is saved. */
export function GreetingTest({ greeting, actions }: { greeting: TwilioTest; actions: SetupActions }) {
  const { t } = useTranslation();
  const id = useId();
  const { busy, faults, run } = actions;
  const [sound, setSound] = useState<Blob | null>(null);
  // Also the key of the player, so a new recording mounts a fresh one, which plays at once.
  const address = useObjectUrl(sound);
  // A ref, so that the cleanup on leaving reaches the latest request without a render in between.
  const request = useRef<AbortController>(null);
  // Whoever has left must not wait for it before they can have something else spoken.
  useEffect(() => () => request.current?.abort(), []);
  // Spaces alone count as no greeting; the button is then disabled and described by the reason
  // below it.
  const wordless = !greeting.text.trim();

  const hear = () =>
    run(
      'preview',
      async () => {
        const release = acquireSynthesis();
        // Without a release function somebody else holds the slot. This throws before the try, as
        // there is nothing to give back.
        if (!release) throw new Error(t('tts_errors.generation_in_progress'));
        // New for each attempt, since an aborted controller stays aborted.
        request.current = new AbortController();
        try {
          // Reached only when the request succeeds, so after a failure the earlier recording stays
          // on the page.
          setSound(await hearGreeting(greeting, request.current.signal));
        } finally {
          // Runs after success, failure and abort alike; a slot kept here would block the next
          // attempt.
          release();
        }
      },
      'preview',
    );

  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-2">
      <SectionLabel>{t('twilioIntegration.stepTest')}</SectionLabel>
      <p className="text-xs text-muted-foreground">{t('twilioIntegration.testHint')}</p>
      <WorkButton
        working={busy === 'preview'}
        disabled={busy !== null || wordless}
        aria-describedby={wordless ? `${id}-wordless` : undefined}
        onClick={() => void hear()}
      >
        {busy !== 'preview' && <Play aria-hidden className="fill-current" />}
        {t(busy === 'preview' ? 'twilioIntegration.testing' : 'twilioIntegration.test')}
      </WorkButton>
      {wordless && (
        <p id={`${id}-wordless`} className="text-xs text-muted-foreground">
          {t('twilioIntegration.previewNeedsGreeting')}
        </p>
      )}
      {address && (
        <div role="group" aria-label={t('twilioIntegration.test')}>
          <WaveformPlayer key={address} autoPlay src={address} source="telephony-test" height={36} />
        </div>
      )}
      {faults.preview && <Callout tone="error" title={faults.preview} />}
      <Button variant="ghost" render={<PageLink to="/calls" />}>
        {t('twilioIntegration.openCalls')}
        <ArrowRight aria-hidden className="turns" />
      </Button>
    </section>
  );
}
