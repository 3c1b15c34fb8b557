/*
 * Puts a list of tools beside the one that is open. The sidebar and the content area both read the
 * same `entries` list, so a tool added there gets its button and its page together. The id in
 * `shown` is the only state, and it changes after the leaving question has been answered.
 */
import { AudioLines, AudioWaveform, Columns2, Wrench } from 'lucide-react';
import { useState } from 'react';
import { listRow } from '#page/components/ui/list-row.ts';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { mayLeave } from '#page/lib/pages/leaving-question.ts';
import { CompareVoices } from './compare/compare-voices.tsx';
import { ConvertVoice } from './convert/convert-voice.tsx';
import { SoundEffects } from './effects/sound-effects.tsx';
import { ToolForm } from './forms/tool-form.tsx';
import { tools } from './forms/tools.ts';

/**
 * Built once, outside the component, because React tells components apart by identity. Made during
 * a render, each Content would be a new component every time and its form would lose what was
 * typed. Each form tool gets its own Content, so going from one to another starts with fresh
 * entries.
 */
const entries = [
  ...tools.map((tool) => ({ ...tool, Content: () => <ToolForm tool={tool} /> })),
  { id: 'compare', label: 'compare.title', icon: Columns2, Content: CompareVoices },
  { id: 'convert', label: 'convert.convert', icon: AudioWaveform, Content: ConvertVoice },
  { id: 'effects', label: 'sfx.title', icon: AudioLines, Content: SoundEffects },
] as const;

/** Small instruments for the quick jobs, one at a time. */
export function ToolsPage() {
  const { t } = useTranslation();
  const [shown, setShown] = useState<string>(entries[0]!.id);
  const open = async (id: string) => {
    // A click on the tool that is already open does nothing and asks nothing. For another tool the
    // switch waits for the answer, since it unmounts the open one along with its state.
    if (id !== shown && (await mayLeave())) setShown(id);
  };
  // The fallback satisfies the type of `find`; `shown` only ever holds ids taken from `entries`.
  const { Content } = entries.find(({ id }) => id === shown) ?? entries[0]!;
  return (
    <div className="flex page-part flex-1 @max-[40rem]/workspace:flex-col">
      <SecondarySidebar title={t('tools.title')} icon={<Wrench />} variant="navigation">
        {entries.map(({ id, label, icon: Icon }) => (
          <button key={id} type="button" aria-pressed={id === shown} className={listRow} onClick={() => void open(id)}>
            <Icon aria-hidden />
            <span className="min-w-0 truncate">{t(label)}</span>
          </button>
        ))}
      </SecondarySidebar>
      <div className="flex page-part min-w-0 flex-1 flex-col">
        <WorkspaceHeader>
          <h1>{t('tools.title')}</h1>
        </WorkspaceHeader>
        <PageColumn>
          <Content />
        </PageColumn>
      </div>
    </div>
  );
}
