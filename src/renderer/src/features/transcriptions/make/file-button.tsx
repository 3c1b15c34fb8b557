/*
 * Opens the system's file picker from an ordinary button and hands the chosen file to
 * transcribeChosen.
 */
import { FileAudio } from 'lucide-react';
import { useRef } from 'react';
import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { transcribeChosen } from './transcribe.ts';

/**
 * Narrows what the picker offers but proves nothing about the content of a file.
 */
const ACCEPTED = 'audio/*,video/*,.wav,.mp3,.m4a,.flac,.ogg,.webm';

/** Asks for a recording and writes it down. */
export function FileButton(props: Omit<ButtonProps, 'onClick' | 'children'>) {
  const { t } = useTranslation();
  const chooser = useRef<HTMLInputElement>(null);
  // The props are spread after onClick; their type leaves it out, so callers cannot replace the
  // click.
  return (
    <>
      <Button onClick={() => chooser.current?.click()} {...props}>
        <FileAudio aria-hidden />
        {t('clone.upload_audio')}
      </Button>
      <FileChooser ref={chooser} accept={ACCEPTED} label={t('clone.upload_audio')} onFile={transcribeChosen} />
    </>
  );
}
