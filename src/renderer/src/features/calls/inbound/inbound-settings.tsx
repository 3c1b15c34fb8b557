/*
 * Lets the person choose how incoming calls are met and whether remote control is allowed, in a
 * dialog. The form works on a copy of three settings, and nothing leaves it until save is pressed.
 * The answer to a save then goes to the caller, a toast confirms it and the dialog closes. If
 * saving fails, the dialog stays open with what was typed.
 */
import { useMutation } from '@tanstack/react-query';
import { useId } from 'react';
import type { CallSettings } from '#shared/wire/calls.ts';
import { Button } from '#page/components/ui/button.tsx';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#page/components/ui/dialog.tsx';
import { Field, FieldLabel, FieldTextarea } from '#page/components/ui/field.tsx';
import { RadioCard, RadioCards } from '#page/components/ui/radio-card.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { saveCallSettings } from '#page/lib/calls/calls-api.ts';
import { useStatePer } from '#page/lib/hooks/use-state-per.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { toast } from '#page/lib/toast.ts';
import { TELEPHONY_SETUP } from '../readiness/readiness-checks.ts';

interface InboundSettingsProps {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** None while they aren't known: then nothing can be changed. */
  settings: CallSettings | null | undefined;
  /** Gets all settings of calls as they are now kept. */
  onSaved: (settings: CallSettings) => void;
}

/** What happens when somebody calls. */
export function InboundSettings({ open, onOpenChange, ...props }: InboundSettingsProps) {
  const { t } = useTranslation();
  return (
    <Dialog open={open} onOpenChange={(next) => onOpenChange(next)}>
      <DialogContent className="sm:max-w-lg">
        <DialogHeader>
          <DialogTitle>{t('calls.inbound_title')}</DialogTitle>
          <DialogDescription>{t('calls.inbound_intro')}</DialogDescription>
        </DialogHeader>
        <InboundForm {...props} onClose={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  );
}

/**
 * The part of the settings that is edited here and sent on saving. The answer holds all of them.
 */
type InboundValues = Pick<CallSettings, 'inbound_mode' | 'inbound_brief' | 'allow_remote_control'>;

/**
 * The fallbacks also fill the form while the settings aren't known, so its controls have a value
 * from the first render. Nothing can be saved in that state, so they don't overwrite what is kept.
 */
const valuesOf = (settings: CallSettings | null | undefined): InboundValues => ({
  inbound_mode: settings?.inbound_mode ?? 'greeting',
  inbound_brief: settings?.inbound_brief ?? '',
  allow_remote_control: settings?.allow_remote_control ?? false,
});

/** Lives as long as the dialog shows, so that what was given up is gone the next time. */
function InboundForm({
  settings,
  onSaved,
  onClose,
}: Pick<InboundSettingsProps, 'settings' | 'onSaved'> & { onClose: () => void }) {
  const { t } = useTranslation();
  // Prefix for the ids that tie labels and hints to their controls, so that they stay unique on
  // the page.
  const id = useId();
  // A new object on each render, which is why its JSON text serves as the key below. Two reads
  // with the same three values give the same text, and a change to any other setting leaves it
  // alone too.
  const saved = valuesOf(settings);
  // The settings are read again with every event of a call: only other values take the place of what is typed.
  const [values, setValues] = useStatePer(JSON.stringify(saved), saved);
  // Builds on the values of the present render. Fields that change together belong in one call: a
  // second call in the same event would start from the old values and undo the first.
  const change = (part: Partial<InboundValues>) => setValues({ ...values, ...part });

  // These handlers belong to the mutation and run even if the dialog was closed during the save.
  // The one given to mutate, which closes the dialog, runs after them and only while the form is
  // still mounted.
  const save = useMutation({
    mutationFn: saveCallSettings,
    // Passes on what the server answered, not what was typed.
    onSuccess: (answer) => {
      onSaved(answer);
      toast.success(t('common.saved'));
    },
    onError: (error) => void toast.error(describeError(error)),
  });
  // Also holds during a save, so that it can't be sent twice and the values can't change under it.
  // Cancel stays usable.
  const disabled = !settings || save.isPending;

  // The brief shows only in agent mode but stays among the values: switching to the greeting and
  // back keeps the text, and saving with the greeting chosen still sends it.
  return (
    <>
      <fieldset disabled={disabled} className="grid grid-cols-[minmax(0,1fr)] gap-5">
        <div className="grid gap-1.5">
          <span id={`${id}-mode`} className="font-medium">
            {t('calls.inbound_mode')}
          </span>
          <RadioCards
            aria-labelledby={`${id}-mode`}
            disabled={disabled}
            value={values.inbound_mode}
            onValueChange={(mode) => change({ inbound_mode: mode })}
          >
            <RadioCard value="greeting" title={t('calls.inbound_greeting')}>
              {t('calls.inbound_greeting_desc')}
            </RadioCard>
            <RadioCard value="agent" title={t('calls.inbound_agent')}>
              {t('calls.inbound_agent_desc')}
            </RadioCard>
          </RadioCards>
        </div>
        {values.inbound_mode === 'agent' && (
          <Field>
            <FieldLabel>{t('calls.inbound_brief')}</FieldLabel>
            <FieldTextarea
              rows={4}
              className="min-h-24"
              placeholder={t('calls.inbound_brief_placeholder')}
              value={values.inbound_brief}
              onValueChange={(text) => change({ inbound_brief: text })}
            />
          </Field>
        )}
        <div className="flex items-start gap-4">
          <div className="min-w-0 flex-1">
            <p id={`${id}-remote`} className="font-medium">
              {t('mobile.calls.remote_control')}
            </p>
            <p id={`${id}-remote-hint`} className="text-xs text-muted-foreground">
              {t('mobile.calls.remote_control_hint')}
            </p>
          </div>
          <Switch
            aria-labelledby={`${id}-remote`}
            aria-describedby={`${id}-remote-hint`}
            disabled={disabled}
            checked={values.allow_remote_control}
            onCheckedChange={(allowed) => change({ allow_remote_control: allowed })}
          />
        </div>
        <p className="text-xs text-muted-foreground">
          {t('calls.inbound_twilio_note')}{' '}
          <PageLink to={TELEPHONY_SETUP} className="rounded-sm text-foreground underline underline-offset-3">
            {t('calls.setup_twilio')}
          </PageLink>
        </p>
      </fieldset>
      <DialogFooter>
        <DialogClose render={<Button variant="outline" />}>{t('common.cancel')}</DialogClose>
        <Button
          disabled={disabled}
          aria-busy={save.isPending}
          onClick={() => save.mutate(values, { onSuccess: onClose })}
        >
          {save.isPending && <Spinner />}
          {t(save.isPending ? 'common.saving' : 'common.save')}
        </Button>
      </DialogFooter>
    </>
  );
}
