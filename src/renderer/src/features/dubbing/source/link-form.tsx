/*
 * Collects a link to a video, with an optional cookie file and a wish for captions, and hands all
 * three to the parent in one call. The form owns this state; the part for the cookie file only
 * shows what it is given and reports a new choice. The further options and the submit button
 * appear once something stands in the field, and sending needs a link that isDubUrl accepts.
 */
import { Link2, X } from 'lucide-react';
import { useRef, useState } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Chip } from '#page/components/ui/chip.tsx';
import { FileChooser } from '#page/components/ui/file-chooser.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { SwitchRow } from '#page/components/ui/switch-row.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { MAX_COOKIE_EXPORT_BYTES } from '#page/lib/dubbing/cookie-files.ts';
import { isDubUrl } from '#page/lib/dubbing/steps/intake.ts';

interface DubUrlFormProps {
  disabled: boolean;
  /** From the start. */
  hasFocus?: boolean;
  /**
   * The cookie file is null if none was chosen or the chosen one was too large.
   */
  onSubmit: (url: string, cookieFile: File | null, fetchSubs: boolean) => void;
  /**
   * Its presence also changes the look: the form gets a cancel button, and its submit button
   * becomes the prominent one.
   */
  onCancel?: () => void;
}

/** Takes a video from the web. */
export function DubUrlForm({ disabled, hasFocus, onSubmit, onCancel }: DubUrlFormProps) {
  const { t } = useTranslation();
  const [link, setLink] = useState('');
  // One value covers three cases: no file, a file that may be sent, and the marker for a file that
  // was refused. The file and the error thus can't be there at once. It is kept up here so that
  // submit and clear can reach it.
  const [cookies, setCookies] = useState<File | 'too large' | null>(null);
  const [fetchSubs, setFetchSubs] = useState(false);
  const usable = !disabled && isDubUrl(link);
  const submit = () => {
    // Asked here as well as at the button, because the form's submit event can also come from the
    // Enter key, for instance while the field is empty and the button isn't there.
    if (!usable) return;
    // The marker for a refused file isn't a File, so it becomes null, and the link goes out
    // without cookies.
    onSubmit(link, cookies instanceof File ? cookies : null, fetchSubs);
    // The cookies serve one submission and have to be chosen again for the next. The link and the
    // wish for captions stay.
    setCookies(null);
  };
  // Drops the cookies with the link they were chosen for. The captions switch keeps its position.
  const clear = () => {
    setLink('');
    setCookies(null);
  };
  return (
    <form
      className="grid grid-cols-[minmax(0,1fr)] gap-2"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        submit();
      }}
    >
      <div className="flex items-center gap-1">
        <div className="relative min-w-0 flex-1">
          <Link2 aria-hidden className="pointer-events-none absolute start-2.5 top-2 text-icon-muted" />
          <Input
            type="url"
            dir="ltr"
            // oxlint-disable-next-line jsx-a11y/no-autofocus -- somebody has just asked for this field
            autoFocus={hasFocus}
            aria-label={t('dub.paste_url')}
            placeholder={t('dub.paste_url')}
            className="ps-8 pe-8 placeholder:text-page-start"
            disabled={disabled}
            value={link}
            onValueChange={setLink}
          />
          {link && (
            <IconTool
              label={t('common.clear')}
              disabled={disabled}
              className="absolute end-0.5 top-0.5"
              onClick={clear}
            >
              <X />
            </IconTool>
          )}
        </div>
        {onCancel && (
          <Button variant="ghost" size="sm" onClick={onCancel}>
            {t('common.cancel')}
          </Button>
        )}
      </div>
      {link && (
        <>
          <Disclosure label={t('dub.advanced')} keepMounted className="grid gap-2 pb-1">
            <SwitchRow label={t('dub.pull_captions')} checked={fetchSubs} disabled={disabled} onChange={setFetchSubs} />
            <CookieFile chosen={cookies} disabled={disabled} onChange={setCookies} />
          </Disclosure>
          <Button type="submit" variant={onCancel ? 'default' : 'outline'} disabled={!usable}>
            {t('dub.ingest')}
          </Button>
        </>
      )}
    </form>
  );
}

interface CookieFileProps {
  chosen: File | 'too large' | null;
  disabled: boolean;
  /**
   * Gets the file if its size is at most MAX_COOKIE_EXPORT_BYTES; a file of exactly that size
   * still passes. A larger one is replaced by the marker, so nothing of it is kept, and the button
   * to choose stays beside the error for another try. Null takes the chosen file away.
   */
  onChange: (chosen: File | 'too large' | null) => void;
}

/** Some videos show only to those who are signed in. */
function CookieFile({ chosen, disabled, onChange }: CookieFileProps) {
  const { t } = useTranslation();
  // Lets the visible button open the browser's file dialog by a click on the input. That button
  // gives way to a chip with the file's name once a file is accepted.
  const chooser = useRef<HTMLInputElement>(null);
  return (
    <div className="grid justify-items-start gap-2">
      <p className="text-xs text-muted-foreground">{t('dub.youtube_auth')}</p>
      <FileChooser
        ref={chooser}
        accept=".txt,text/plain"
        label={t('dub.youtube_cookie_file')}
        onFile={(file) => onChange(file.size > MAX_COOKIE_EXPORT_BYTES ? 'too large' : file)}
      />
      {chosen instanceof File ? (
        <Chip removeLabel={t('dub.remove_cookie_file')} onRemove={() => onChange(null)}>
          {chosen.name}
        </Chip>
      ) : (
        <Button variant="outline" size="sm" disabled={disabled} onClick={() => chooser.current?.click()}>
          {t('dub.youtube_cookie_file')}
        </Button>
      )}
      {chosen === 'too large' && (
        <p role="alert" className="text-xs text-destructive-foreground">
          {t('dub.cookie_size_error')}
        </p>
      )}
    </div>
  );
}
