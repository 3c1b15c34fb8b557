/*
 * Lists a few settings panels as disclosures, each loaded as a late part. The panels are built at
 * module level, because a component created during rendering would be a new type each time and
 * lose its state.
 */
import type { ComponentType } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { latePart } from '#page/components/late-part.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';

/**
 * Two settings share one panel. They are fetched side by side, and if either import fails the
 * whole panel fails.
 */
const Network = latePart(async () => {
  const [{ NetworkSettings }, { MirrorSettings }] = await Promise.all([
    import('#page/features/settings/network/network-settings.tsx'),
    import('#page/features/settings/network/mirror-settings.tsx'),
  ]);
  // The loader has to resolve to a component, not to an element, hence the function around the
  // markup.
  return () => (
    <>
      <NetworkSettings />
      <MirrorSettings />
    </>
  );
});

/**
 * The order here is the order on screen, and each title also serves as the React key, so no title
 * may appear twice.
 */
const PANELS: readonly [title: PlainKey, Panel: ComponentType][] = [
  [
    'settings.credentials',
    latePart(async () => (await import('#page/features/settings/credentials/hugging-face-token.tsx')).HuggingFaceToken),
  ],
  ['settings.network', Network],
  ['settings.audio_tools', latePart(async () => (await import('#page/components/machine/media-tools.tsx')).MediaTools)],
];

/** The settings that most likely help when a check fails or a model doesn't come. */
export function SetupRecovery() {
  const { t } = useTranslation();
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-1 border-t pt-4">
      {PANELS.map(([title, Panel]) => (
        <Disclosure key={title} label={t(title)} className="grid grid-cols-[minmax(0,1fr)] gap-6 py-3">
          <Panel />
        </Disclosure>
      ))}
    </div>
  );
}
