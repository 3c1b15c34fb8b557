/*
 * Offers a button that loads a take's sound and then gives way to the form that saves it as a
 * voice profile. The loaded clip is the switch between the two: `start` sets it, and the form's
 * `onDone` clears it, which brings the button back. The form is filled with the take's own
 * transcript, instruction, language and seed.
 */
import { Save } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { DisabledReason } from '#page/components/disabled-reason.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiFetch } from '#page/lib/api/client.ts';
import * as audioRoutes from '#shared/wire/routes/audio.ts';
import type { HistoryTake } from '#shared/wire/takes.ts';
import { outputStore } from '../generation/latest-output.ts';
import { SaveProfileForm } from '../reference/save-profile-form.tsx';

/**
 * The store holds one output, so this shortcut works only when its path equals the requested one;
 * any other take is fetched, and `signal` can cancel that request.
 */
async function fetchClip(audioPath: string, signal: AbortSignal): Promise<File> {
  const { result } = outputStore.getState();
  // The newest take's sound is here already.
  const body =
    result?.audioPath === audioPath
      ? result.blob
      : await (await apiFetch(audioRoutes.sound, { path: { file: audioPath }, signal })).blob();
  // A blob without a type is labelled audio/wav. The path becomes the file's name, which the form
  // receives as its subject.
  return new File([body], audioPath, { type: body.type || 'audio/wav' });
}

/** Makes a voice of its own from an earlier take. The composer keeps its voice. */
export function SaveTakeProfile({ item }: { item: HistoryTake }) {
  const { t } = useTranslation();
  const [clip, setClip] = useState<File | null>(null);
  const [busy, setBusy] = useState(false);
  const [failed, setFailed] = useState(false);
  const fetching = useRef<AbortController>(undefined);
  // Unmounting aborts the request under way. The ref is read at cleanup, so it is the latest
  // controller that gets aborted.
  useEffect(() => () => fetching.current?.abort(), []);
  const { audio_path, transcript, instruct, language, seed } = item;

  // Takes the path as an argument because `audio_path` can be missing; the click handler calls
  // this only with a path. The button is disabled while busy, so one request runs at a time.
  async function start(audioPath: string) {
    const left = new AbortController();
    fetching.current = left;
    setFailed(false);
    setBusy(true);
    try {
      setClip(await fetchClip(audioPath, left.signal));
    } catch {
      // An abort rejects the request too, but it means that the component has gone, not that
      // loading failed.
      if (!left.signal.aborted) setFailed(true);
    } finally {
      setBusy(false);
    }
  }

  if (clip)
    return (
      <div className="order-last mt-3 basis-full border-t pt-5">
        <SaveProfileForm
          subject={clip.name}
          file={clip}
          selectOnSave={false}
          metadata={{
            refText: transcript ?? '',
            instruct: instruct ?? '',
            language: language || 'Auto',
            seed,
          }}
          onDone={() => setClip(null)}
        />
      </div>
    );
  return (
    <>
      <DisabledReason reason={audio_path ? null : t('disabledReason.audio_missing')} className="flex-1">
        {(reasonId) => (
          <Button
            variant="outline"
            className="flex-1"
            disabled={!audio_path || busy}
            aria-busy={busy}
            aria-describedby={reasonId}
            onClick={() => void (audio_path && start(audio_path))}
          >
            <Save aria-hidden />
            {busy ? t('preferences.loading') : t('clone.save_as_profile')}
          </Button>
        )}
      </DisabledReason>
      {failed && (
        <p role="alert" className="order-last basis-full text-xs text-destructive-foreground">
          {t('clone.save_failed', { message: t('backend.retry') })}
        </p>
      )}
    </>
  );
}
