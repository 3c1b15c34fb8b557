import { ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { speechKinds, type SpeechKind } from '../speech-kinds.ts';

interface KindFilterProps {
  kinds: readonly SpeechKind[];
  /** Where there is room for words beside the icons. */
  named?: boolean;
}

/** One choice for each kind, where there is more than one to choose from. */
export function KindFilter({ kinds, named = false }: KindFilterProps) {
  const { t } = useTranslation();
  if (kinds.length < 2) return null;
  return kinds.map((kind) => {
    const { icon: Icon, title } = speechKinds[kind];
    return (
      <ToggleGroupItem key={kind} value={kind} aria-label={t(title)} title={t(title)}>
        <Icon aria-hidden />
        {named && t(title)}
      </ToggleGroupItem>
    );
  });
}
