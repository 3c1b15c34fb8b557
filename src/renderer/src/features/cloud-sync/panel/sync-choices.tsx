/*
 * Lists what this device shares, with a switch for each choice and a locked one for each
 * collection that can't be chosen yet. Switching on is sent at once, whereas switching off first
 * opens a question about the cloud's copy, and only its answer is sent. The switches show the
 * choices of the backend's status, not a local copy, so they move when a new status arrives.
 */
import { useEffect, useRef, useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { storedSize } from '#page/lib/format/bytes.ts';
import type { CloudSyncStatus, SyncChoice } from '#shared/wire/cloud-sync.ts';
import * as syncRoutes from '#shared/wire/routes/cloud-sync.ts';
import { CHOICES, laterThing } from './shared-things.ts';
import { SyncGroup, SyncRow } from './sync-group.tsx';
import type { SyncAct } from './use-sync-action.ts';

interface SyncChoicesProps {
  sync: CloudSyncStatus;
  busy: boolean;
  act: SyncAct;
}

/** What this device shares. Whoever turns something off says what becomes of the cloud's copy. */
export function SyncChoices({ sync, busy, act }: SyncChoicesProps) {
  const { t } = useTranslation();
  const { choices, collections, usage, status } = sync;
  // The choice whose question is open. Its switch stays on meanwhile, since nothing has been sent.
  const [leaving, setLeaving] = useState<SyncChoice>();
  // Undefined when the usage has no list of collections or doesn't name this one.
  const usageOf = (name: string) => usage.collections?.find((one) => one.name === name);

  const choose = (choice: SyncChoice, isOn: boolean, removed: SyncChoice[] = []) => {
    // Closes an open question whichever way it was answered, and also when another choice is
    // switched on in the meantime.
    setLeaving(undefined);
    // Sends the full set with one entry replaced. With settings and shortcuts on, removing
    // shortcuts sends settings true, shortcuts false, favorites false and `remove_from_cloud:
    // ['shortcuts']`; keeping the copy sends the same choices with an empty list.
    const json = { choices: { ...choices, [choice]: isOn }, remove_from_cloud: removed };
    act(() => apiJson(syncRoutes.choose, { json }));
  };

  // One line per choice, the most pressing first: paused, then needing an update, then the size.
  // Without usage there is no line at all.
  function metaOf(choice: SyncChoice, name: string): string | undefined {
    const collection = collections.find((one) => one.name === choice);
    const used = usageOf(choice);
    // A listed collection decides by its own `enabled`, and `status.paused` counts only for a
    // choice that the list lacks.
    if (collection ? !collection.enabled : status.paused[choice]) return t('cloudsync.paused');
    if (status.needs_update.includes(choice)) return t('cloudsync.needs_update', { area: name });
    return used && t('cloudsync.size', { size: storedSize(used.bytes) });
  }

  return (
    <>
      <SyncGroup id="cloud-sync-choices" title={t('cloudsync.choose')}>
        {CHOICES.map(({ choice, name, icon }) => (
          <SyncRow key={choice} id={`cloud-sync-${choice}`} icon={icon} name={t(name)} meta={metaOf(choice, t(name))}>
            <Switch
              aria-labelledby={`cloud-sync-${choice}`}
              checked={choices[choice]}
              disabled={busy}
              onCheckedChange={(isOn) => (isOn ? choose(choice, true) : setLeaving(choice))}
            />
          </SyncRow>
        ))}
        {collections.map(({ name: collection, enabled }) => {
          const later = laterThing(collection);
          // Skips names this page doesn't know, and also the choices themselves, which have their
          // rows above and would otherwise appear twice.
          if (!later) return null;
          const id = `cloud-sync-${collection}`;
          return (
            <SyncRow
              key={collection}
              muted
              id={id}
              icon={later.icon}
              name={t(later.name)}
              meta={enabled ? undefined : t('cloudsync.paused')}
            >
              <Switch disabled aria-labelledby={id} checked={false} />
            </SyncRow>
          );
        })}
      </SyncGroup>
      {leaving && (
        <CloudCopyQuestion
          key={leaving}
          area={t(`cloudsync.${leaving}`)}
          used={usageOf(leaving)}
          onKeep={() => choose(leaving, false)}
          onRemove={() => choose(leaving, false, [leaving])}
        />
      )}
    </>
  );
}

interface CloudCopyQuestionProps {
  area: string;
  /**
   * Undefined when no usage is known; the button to remove then gives a count of 0.
   */
  used: { bytes: number; items: number } | undefined;
  onKeep: () => void;
  onRemove: () => void;
}

function CloudCopyQuestion({ area, used, onKeep, onRemove }: CloudCopyQuestionProps) {
  const { t } = useTranslation();
  const keep = useRef<HTMLButtonElement>(null);
  // Focus goes to the answer that deletes nothing. The effect runs once per mount, and the
  // caller's `key` mounts the question anew for another choice, so focus moves then as well.
  useEffect(() => keep.current?.focus(), []);
  return (
    <div role="dialog" aria-labelledby="cloud-sync-leaving" className="grid gap-2 px-4 py-3">
      <p id="cloud-sync-leaving" className="font-medium">
        {t('cloudsync.turned_off_prompt', { area })}
      </p>
      <div className="flex flex-wrap gap-2">
        <Button ref={keep} variant="outline" onClick={onKeep}>
          {t('cloudsync.keep_in_cloud')}
        </Button>
        <Button variant="destructive" onClick={onRemove}>
          {t('cloudsync.remove_from_cloud', { count: used?.items ?? 0, size: storedSize(used?.bytes) })}
        </Button>
      </div>
    </div>
  );
}
