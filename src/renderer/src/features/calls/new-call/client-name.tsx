import { useMutation } from '@tanstack/react-query';
import { Field, FieldHint, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { keepAnswer } from '#page/lib/api/backend-setting.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useCallSettings } from '#page/lib/calls/call-setup.ts';
import { saveCallSettings } from '#page/lib/calls/calls-api.ts';
import { isGuest } from '#page/lib/guest.ts';
import { useStatePer } from '#page/lib/hooks/use-state-per.ts';
import { toast } from '#page/lib/toast.ts';

/** For whom the agent calls. It is the same on every call, and kept once the field is left. */
export function ClientName() {
  const { t } = useTranslation();
  const saved = useCallSettings().data?.user_name;
  const [typed, setTyped] = useStatePer(saved ?? '', saved ?? '');
  const save = useMutation({
    mutationFn: (user_name: string) => saveCallSettings({ user_name }),
    onSuccess: (settings) => keepAnswer(queryKeys.callSettings, settings),
    onError: (error) => void toast.error(describeError(error)),
  });
  // Not every backend keeps a name, and that of the owner is not for guests to change.
  if (saved === undefined || isGuest()) return null;
  const name = typed.trim();
  return (
    <Field>
      <FieldLabel>{t('calls.client_name')}</FieldLabel>
      <Input
        autoComplete="name"
        maxLength={100}
        value={typed}
        onValueChange={setTyped}
        onBlur={() => name !== saved && save.mutate(name)}
      />
      <FieldHint>{t('calls.client_name_hint')}</FieldHint>
    </Field>
  );
}
