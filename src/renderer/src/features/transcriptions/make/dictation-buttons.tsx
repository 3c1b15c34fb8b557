/*
 * Offers the buttons that fit the present stage of a dictation. While nothing runs there is one
 * button to begin, with its keyboard shortcut if that is active; after that come stop, pause and
 * cancel as the stage allows. It holds no state of its own, and the clicks go to functions of the
 * `dictation` object.
 */
import { Pause, Play, Square, TextCursorInput } from 'lucide-react';
import { ShortcutKeys } from '#page/components/dictation/shortcut-keys.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useNativeShortcut } from '#page/lib/dictation/native-shortcut.ts';
import { formatShortcut } from '#page/lib/dictation/shortcut-text.ts';
import { onFirstClick } from '#page/lib/on-first-click.ts';
import type { Dictation } from './use-dictation.ts';
import type { WaysIn } from './use-ways-in.ts';

interface DictationButtonsProps {
  /**
   * Decides only whether a dictation can begin; the buttons of a running one do not depend on
   * `canDictate`.
   */
  ways: WaysIn;
  dictation: Dictation;
}

/** Begins a dictation, and holds and ends one that runs. */
export function DictationButtons({ ways, dictation }: DictationButtonsProps) {
  const { t } = useTranslation();
  // Until there is data, `keys` below is falsy, and the button shows its name without a shortcut.
  const { data: shortcut } = useNativeShortcut();
  const { busy, stage, paused, start, pause, stop, cancel } = dictation;
  const name = t('engineSidebar.dictation');
  // Another program may have the keys.
  const keys = shortcut?.active && shortcut.accelerator;
  // Stop is offered from 'starting' on, but pause only once the stage is 'recording'. Cancel
  // follows `busy` alone, so it also covers a busy stage in which there is nothing to stop.
  return (
    <>
      {!busy && (
        <Button
          variant="outline"
          title={keys ? `${name} · ${formatShortcut(keys)}` : name}
          disabled={!ways.canDictate}
          onClick={start}
        >
          <TextCursorInput aria-hidden />
          <span className={ways.busy ? '@max-[40rem]:sr-only' : undefined}>{name}</span>
          {keys && ways.canDictate && <ShortcutKeys accelerator={keys} className="@max-[36rem]:hidden" />}
        </Button>
      )}
      {(stage === 'starting' || stage === 'recording') && (
        <Button onClick={onFirstClick(stop)}>
          <Square aria-hidden className="solid size-3!" />
          {t('common.stop')}
        </Button>
      )}
      {stage === 'recording' && (
        <Button variant="outline" onClick={pause}>
          {paused ? <Play aria-hidden className="solid" /> : <Pause aria-hidden className="solid" />}
          {t(paused ? 'common.resume' : 'common.pause')}
        </Button>
      )}
      {busy && (
        <Button variant="ghost" onClick={cancel}>
          {t('common.cancel')}
        </Button>
      )}
    </>
  );
}
