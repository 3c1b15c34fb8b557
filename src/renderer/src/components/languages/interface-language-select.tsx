/*
 * Lets the user switch the language that the interface itself is shown in. The component keeps no
 * state of its own: the list comes from translatedLanguageItems, the current value from i18n, and
 * a choice goes out through setAppLanguage.
 */
import { Languages } from 'lucide-react';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { setAppLanguage, tr, translatedLanguageItems, useTranslation } from '#page/i18n/index.ts';
import { toast } from '#page/lib/toast.ts';

async function choose(code: string): Promise<void> {
  // Only a result of exactly false raises the toast; undefined or any other value passes as
  // success.
  if ((await setAppLanguage(code)) === false) toast.error(tr('common.error'));
}

interface InterfaceLanguageSelectProps {
  /** The id of what names it. */
  labelledBy: string;
  align?: 'start' | 'end';
  className?: string;
}

/** The language of the application itself; each is listed by its own name. */
export function InterfaceLanguageSelect({ labelledBy, align = 'end', className }: InterfaceLanguageSelectProps) {
  const { i18n } = useTranslation();
  const languages = translatedLanguageItems();
  return (
    <Select
      items={languages}
      value={i18n.language}
      onValueChange={(code) => {
        // An empty value names no language and is dropped. The handler doesn't wait for the
        // change.
        if (code) void choose(code);
      }}
    >
      <SelectTrigger aria-labelledby={labelledBy} className={className}>
        <Languages aria-hidden />
        <SelectValue />
      </SelectTrigger>
      <SelectContent align={align}>
        {languages.map(({ value, label }) => (
          <SelectItem key={value} value={value} lang={value}>
            {label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
