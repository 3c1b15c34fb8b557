/*
 * Shows the folder the backend goes into, with its free space, the hardware build and, where the
 * status has them, the separate storage folders. It all comes from the status; changing and
 * resetting are left to the callbacks, and the new path arrives as props. Without a runtime path
 * the whole card is left out, while a missing figure takes away only its own line.
 */
import { Cpu } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { Card } from '#page/components/ui/card.tsx';
import { useTranslation, type Translate } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { BackendStatus, SetupHardware } from '#shared/wire/backend.ts';

/** The models of a first evening. */
const ROOM_FOR_MODELS_GIB = 8;
/**
 * Each entry is both a property of runtimeStorage and the end of a translation key, so a new one
 * needs both.
 */
const STORED = ['data', 'models', 'temp'] as const;

interface SetupLocationProps {
  status: BackendStatus;
  disabled: boolean;
  /** Left out while the same is offered more prominently. */
  onChange: (() => void) | undefined;
  onReset: () => void;
}

/** Where the backend goes, whether it fits, and for which hardware it is made. */
export function SetupLocation({ status, disabled, onChange, onReset }: SetupLocationProps) {
  const { t } = useTranslation();
  // A custom runtime brings the reset button. Its storage changes the description and adds the
  // list of folders at the end.
  const { runtimePath, runtimeCustom, runtimeStorage, setupHardware } = status;
  if (!runtimePath) return null;
  return (
    <Card role="group" aria-label={t('firstrun.env_dir')} className="gap-3 px-(--card-space)">
      <div className="flex flex-wrap items-start justify-between gap-x-4 gap-y-2">
        <div className="min-w-0 flex-[1_1_16rem]">
          <h2 className="font-medium">{t('firstrun.env_dir')}</h2>
          <p className="text-xs text-muted-foreground">
            {runtimeStorage ? t('firstrun.env_dir_desc_scoped') : t('firstrun.env_dir_desc')}
          </p>
        </div>
        <div className="flex gap-2 empty:hidden">
          {runtimeCustom && (
            <Button size="sm" variant="ghost" disabled={disabled} onClick={onReset}>
              {t('firstrun.reset_default')}
            </Button>
          )}
          {onChange && (
            <Button size="sm" variant="outline" disabled={disabled} onClick={onChange}>
              {t('firstrun.change')}
            </Button>
          )}
        </div>
      </div>
      <div className="grid grid-cols-[minmax(0,1fr)] gap-1">
        <Folder path={runtimePath} />
        <Room status={status} />
        {setupHardware && (
          <p className="flex min-w-0 items-center gap-1.5 text-xs text-muted-foreground">
            <Cpu aria-hidden className="size-3.5" />
            <span className="truncate">{hardwareLine(t, setupHardware)}</span>
          </p>
        )}
      </div>
      {runtimeStorage && (
        <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-1 text-xs">
          {STORED.map((kind) => (
            <div key={kind} className="contents">
              <dt className="text-muted-foreground">{t(`firstrun.storage_${kind}`)}</dt>
              <dd className="min-w-0">
                <Folder path={runtimeStorage[kind]} />
              </dd>
            </div>
          ))}
        </dl>
      )}
    </Card>
  );
}

/**
 * A path reads from left to right in every interface language. The title holds it in full, since
 * the line is cut off when it's too long.
 */
const Folder = ({ path }: { path: string }) => (
  <p dir="ltr" title={path} className="truncate font-mono text-xs text-page-start">
    {path}
  </p>
);

function Room({ status: { runtimeFreeGib: free, setupRequiredGib: needed } }: { status: BackendStatus }) {
  const { t } = useTranslation();
  // Only a missing figure hides the line. With 0 GiB free it still shows, as a warning.
  if (free === undefined || needed === undefined) return null;
  // With 10 GiB needed, 9 free turns the line into a warning. From 10 up to just below 18 the
  // backend fits, but the note about room for models appears; from 18 on there is no note.
  const fits = free >= needed;
  return (
    <>
      <p className={cn('text-xs tabular-nums', fits ? 'text-muted-foreground' : 'text-warning-foreground')}>
        {t('firstrun.free_space', { free, needed })}
      </p>
      {fits && free < needed + ROOM_FOR_MODELS_GIB && (
        <p className="text-xs text-warning-foreground">{t('setup.models_space')}</p>
      )}
    </>
  );
}

/**
 * Puts the build into one line, by building the translation key from its name. A new build or
 * reason therefore needs its own texts.
 */
function hardwareLine(t: Translate, { build, gpu, reason }: SetupHardware): string {
  // This text takes no name of a graphics card, so it is settled before the card is looked at.
  if (build === 'rocm') return t('setup.hardware_rocm');
  // Builds other than 'cpu' name the card when it is known, and otherwise use the text ending in
  // "_unnamed".
  if (build !== 'cpu') return gpu ? t(`setup.hardware_${build}`, { gpu }) : t(`setup.hardware_${build}_unnamed`);
  // A CPU build without a reason is put down to 'no_nvidia'.
  return t(`setup.hardware_cpu_${reason ?? 'no_nvidia'}`);
}
