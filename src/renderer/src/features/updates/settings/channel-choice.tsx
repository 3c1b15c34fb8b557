/*
 * Lets the user pick the update channel. A choice runs through the act handed in by the parent,
 * which reports failures and blocks other actions meanwhile. The mark and the selected value
 * follow the channel prop, not the click, so the bar shows a new channel only once the update
 * state carries it.
 */
import { Check } from 'lucide-react';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { RadioBar, RadioBarItem } from '#page/components/ui/radio-bar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import type { Act } from './update-status.tsx';

/**
 * The channel may be absent from the state; the parent renders this choice only when there is one.
 */
type Channel = NonNullable<UpdateState['channel']>;
/**
 * Gives the order on screen. The satisfies check rejects a name that is no Channel, but does not
 * notice a Channel missing from the list.
 */
const CHANNELS = ['stable', 'beta'] as const satisfies readonly Channel[];
/** An update of the other channel is on its way, or ready. */
const TAKEN = new Set<UpdateState['status']>(['checking', 'downloading', 'downloaded']);

interface ChannelChoiceProps {
  channel: Channel;
  status: UpdateState['status'];
  acting: boolean;
  act: Act;
}

/** Which versions are offered: finished ones, or early ones too. */
export function ChannelChoice({ channel, status, acting, act }: ChannelChoiceProps) {
  const { t } = useTranslation();
  const choose = (next: Channel) =>
    act(async (updates) => {
      // The answer tells which channel really holds now. A check follows only if that is the one
      // asked for: asking for beta and getting stable back ends here. If setChannel throws, act
      // catches it and no check runs.
      const { channel: taken } = await updates.setChannel(next);
      if (taken === next) await updates.check();
    });
  return (
    <SettingsRow
      id="update-channel"
      title={t('update.channel')}
      description={
        <>
          <p>{t('update.channel_current', { channel: t(`update.channel_${channel}`) })}</p>
          {channel === 'beta' && <p>{t('update.channel_beta_hint')}</p>}
        </>
      }
    >
      <RadioBar<Channel>
        aria-labelledby="update-channel"
        disabled={acting || TAKEN.has(status)}
        value={channel}
        onValueChange={(next) => void choose(next)}
      >
        {CHANNELS.map((name) => (
          <RadioBarItem key={name} value={name}>
            {name === channel && <Check aria-hidden />}
            {t(`update.channel_${name}`)}
          </RadioBarItem>
        ))}
      </RadioBar>
    </SettingsRow>
  );
}
