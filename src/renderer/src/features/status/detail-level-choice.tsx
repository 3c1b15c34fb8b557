/*
 * Lets somebody pick the level of engine detail from a bar of icons. It holds no choice itself:
 * the level comes in from the caller, and a pick goes out through onChoose. The order of the icons
 * is that of engineDetailLevels.
 */
import { Layers, ListTree, Minus } from 'lucide-react';
import { RadioBar, RadioBarItem } from '#page/components/ui/radio-bar.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '#page/components/ui/tooltip.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { engineDetailLevels, type EngineDetailLevel } from './detail-level.ts';

/**
 * Needs an entry for each level, since LOOKS[one] does not compile otherwise.
 */
const LOOKS = {
  simple: { Icon: Minus, label: 'sidebarTools.simple' },
  models: { Icon: Layers, label: 'modelSettings.models' },
  details: { Icon: ListTree, label: 'sidebarTools.details' },
} as const;

interface DetailLevelChoiceProps {
  level: EngineDetailLevel;
  onChoose: (level: EngineDetailLevel) => void;
}

export function DetailLevelChoice({ level, onChoose }: DetailLevelChoiceProps) {
  const { t } = useTranslation();
  return (
    <RadioBar variant="plain" aria-label={t('sidebarTools.title')} value={level} onValueChange={onChoose}>
      {engineDetailLevels.map((one) => {
        // The items show only an icon, so the label serves twice: as the name for screen readers
        // and as the tooltip.
        const { Icon, label } = LOOKS[one];
        return (
          <Tooltip key={one}>
            <TooltipTrigger render={<RadioBarItem value={one} aria-label={t(label)} className="px-0" />}>
              <Icon aria-hidden />
            </TooltipTrigger>
            <TooltipContent>{t(label)}</TooltipContent>
          </Tooltip>
        );
      })}
    </RadioBar>
  );
}
