/*
 * Renders a button that opens an engine's licence terms and sends the acceptance to the backend.
 * After that the engine list is read again, upon which the row is expected to drop this component.
 * The caller's next step waits for that moment: it runs from the cleanup on unmounting and not
 * from the click. A failure keeps the dialog open, with the reason in it and in a toast.
 */
import { CircleAlert, Scale } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { ExternalLink } from '#page/components/external-link.tsx';
import { Button } from '#page/components/ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/ui/dialog.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { type ActionFailure, useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { toast } from '#page/lib/toast.ts';
import * as modelSettingsRoutes from '#shared/wire/routes/model-settings.ts';
import { LICENSES, type LicensedEngine } from './engine-licences.ts';

interface EngineLicenseProps {
  id: LicensedEngine;
  name: string;
  /**
   * Called after this component has been unmounted, and only if the terms were accepted in it;
   * closing the dialog doesn't call it.
   */
  onAccepted?: () => void;
}

/** Asks for the acceptance of an engine's terms, without which it doesn't run. */
export function EngineLicense({ id, name, onAccepted }: EngineLicenseProps) {
  const { t } = useTranslation();
  const [open, setOpen] = useState(false);
  const { run, busy, failure } = useOneAction();
  // Empty once the button has gone, which sends the focus to the engine's row instead.
  const trigger = useRef<HTMLButtonElement>(null);
  const { title, intro, sections, footer, accepted } = LICENSES[id];

  // What comes next may ask something, too: only once this dialog has gone and has given the focus back.
  const done = useRef(false);
  // Reads the latest `onAccepted` without making the effect depend on it. With a dependency the
  // cleanup would also run whenever the callback changed.
  const next = useEffectEvent(() => (done.current ? onAccepted : undefined));
  useEffect(
    () => () => {
      // The callback is fetched during the cleanup but called in a later task, when React has
      // finished removing the dialog.
      const proceed = next();
      if (proceed) setTimeout(proceed);
    },
    [],
  );

  // Used for both the toast and the line in the dialog, so the two say the same.
  const explain = ({ reason }: ActionFailure) => t('license.accept_error', { message: reason });
  async function accept() {
    const failed = await run(async () => {
      await apiJson(modelSettingsRoutes.acceptEngineTerms, { json: { engine_id: id, accepted: true } });
      // Set as soon as the backend has agreed and before the list is read again: that reading can
      // unmount the component during the await, and the cleanup would then find it still false and
      // drop the next step.
      done.current = true;
      await queryClient.invalidateQueries({ queryKey: queryKeys.engines });
      toast.success(t(accepted));
      setOpen(false);
    });
    // `busy` means that another acceptance was already running, so there is no failure to tell of.
    if (failed && failed !== 'busy') toast.error(explain(failed));
  }

  // While the request runs, the dialog can't be closed by any of its ways: the close button is
  // hidden, cancelling is disabled and `onOpenChange` is ignored. The outcome therefore arrives
  // while the dialog is still there to show it.
  return (
    <>
      <Button
        ref={trigger}
        variant="outline"
        size="xs"
        aria-label={`${t('engines.acceptLicense')}: ${name}`}
        onClick={() => setOpen(true)}
      >
        <Scale aria-hidden />
        {t('engines.acceptLicense')}
      </Button>
      <Dialog open={open} onOpenChange={(next) => !busy && setOpen(next)}>
        {/* Once they are accepted the button is gone, and the keyboard goes on from the engine's row. */}
        <DialogContent
          finalFocus={() => trigger.current ?? document.getElementById(`engine-${id}`)}
          className="gap-3 sm:max-w-[32rem]"
          showCloseButton={!busy}
        >
          <DialogHeader>
            <DialogTitle className="flex items-center gap-2">
              <Scale aria-hidden />
              {t(title)}
            </DialogTitle>
            <DialogDescription>{t(intro)}</DialogDescription>
          </DialogHeader>
          {sections.map(({ heading, text, link, href }) => (
            <section key={heading} className="grid justify-items-start gap-1 rounded-lg border p-3">
              <h3 className="text-xs font-medium uppercase">{t(heading)}</h3>
              <p className="mb-1 text-muted-foreground">{t(text)}</p>
              <ExternalLink href={href}>{t(link)}</ExternalLink>
            </section>
          ))}
          <p className="text-xs text-muted-foreground">{t(footer)}</p>
          {failure && (
            <p role="alert" className="flex items-start gap-1.5 text-destructive-foreground">
              <CircleAlert aria-hidden className="mt-0.5" />
              <span className="min-w-0 wrap-anywhere">{explain(failure)}</span>
            </p>
          )}
          <DialogFooter>
            <Button variant="ghost" disabled={busy} onClick={() => setOpen(false)}>
              {t('common.cancel')}
            </Button>
            <Button disabled={busy} aria-busy={busy} onClick={() => void accept()}>
              {busy && <Spinner />}
              {t(busy ? 'license.saving' : 'license.accept')}
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </>
  );
}
