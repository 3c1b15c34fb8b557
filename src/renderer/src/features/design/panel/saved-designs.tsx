/*
 * Lists the saved designs and opens one in the draft when its row is pressed. The list is filtered
 * from all profiles, and the row that the draft is still linked to is marked as chosen. Whether
 * the section is open is up to the parent, which can also ask for attention by raising a counter;
 * the list then scrolls into view and takes the focus. Editing a profile goes through the
 * workspace layout instead of the draft.
 */
import { Bookmark, Pencil } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { PreviewButton } from '#page/components/voices/preview-button.tsx';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { linkedDesignProfile } from '#page/lib/voices/design-draft.ts';
import { openDesignProfile, useDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { useIsGenerating, useTakeControls } from '#page/speech/generation/generation-provider.tsx';
import { LibraryRow, RowTool } from '#page/speech/library/library-row.tsx';

interface SavedDesignsProps {
  open: boolean;
  onToggle: (open: boolean) => void;
  /** Grows with every wish to choose another voice here. */
  wanted: number;
}

/** The designed voices that were kept. */
export function SavedDesigns({ open, onToggle, wanted }: SavedDesignsProps) {
  const { t } = useTranslation();
  const { data: profiles } = useProfiles();
  const { activeTts } = useEngines();
  const { designBlocker } = useTakeControls();
  const isGenerating = useIsGenerating();
  const linked = useDesignDraft((draft) => linkedDesignProfile(draft, profiles));
  const designs = profiles?.filter(({ kind }) => kind === 'design') ?? [];
  const list = useRef<HTMLUListElement>(null);
  // A counter is used and not a flag, so that a repeated wish works even when the section is open
  // already: going from 1 to 2 runs the effect again. At 0 nobody has asked yet, and the page must
  // not move the focus when it opens.
  useEffect(() => {
    if (wanted === 0 || !list.current) return;
    // What is being unfolded has a size as soon as it can take the focus.
    const shown = new ResizeObserver(([entry]) => {
      // The observer would report each later change of size too, such as a profile being added,
      // and pull the focus back here every time. One report is enough.
      shown.disconnect();
      entry?.target.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
      // Focusing would normally scroll at once and cut across the smooth scroll begun above, hence
      // preventScroll. An empty list has no button, and then the focus stays where it is.
      entry?.target.querySelector('button')?.focus({ preventScroll: true });
    });
    shown.observe(list.current);
    // Drops a wait that hasn't ended when the section goes away or a newer wish arrives, so that
    // no old observer moves the focus later.
    return () => shown.disconnect();
  }, [wanted]);
  // The label for previews that can't be played. Only the 'design' blocker is the engine's own
  // limit and names it; any other case gets the general sentence that no engine is ready.
  const unable =
    designBlocker === 'design'
      ? t('designWorkspace.engine_cannot_design', { engine: activeTts?.display_name ?? '' })
      : t('engines.none_ready_title');
  // A count of 0 is turned into undefined, so the heading shows no number for an empty list.
  // Without a linked profile, the comparison with undefined leaves every row unmarked.
  return (
    <DisclosureSection
      icon={<Bookmark aria-hidden />}
      title={t('clone.saved_profiles')}
      meta={designs.length || undefined}
      open={open}
      onToggle={onToggle}
    >
      {designs.length === 0 && <p className="text-muted-foreground">{t('designWorkspace.saved_empty')}</p>}
      <ul ref={list} className="-mx-2 grid grid-cols-[minmax(0,1fr)] gap-0.5">
        {designs.map((voice) => (
          <li key={voice.id}>
            <LibraryRow
              chosen={voice.id === linked?.id}
              whose={voice.name}
              disabled={isGenerating}
              className="[--tools:3.75rem]"
              onClick={() => openDesignProfile(voice)}
              tools={
                <>
                  <PreviewButton profile={voice} ttsBlocker={designBlocker} disabledLabel={unable} />
                  <RowTool
                    label={t('common.named', { action: t('paneActions.edit'), name: voice.name })}
                    onClick={() => setWorkspace({ editingProfileId: voice.id })}
                  >
                    <Pencil />
                  </RowTool>
                </>
              }
            >
              <ProfileAvatar name={voice.name} imageUrl={voice.image_url} />
              <span dir="auto" className="truncate">
                {voice.name}
              </span>
            </LibraryRow>
          </li>
        ))}
      </ul>
    </DisclosureSection>
  );
}
