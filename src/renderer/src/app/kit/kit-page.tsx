/*
 * Assembles the sections into one scrolling page, with a toolbar above and the playback dock
 * below. The toolbar reads theme, appearance and language from their hooks and writes changes back
 * through them, so a choice there affects the whole page and not just one section. Choice is the
 * small adapter that lets the toolbar treat a toggle group as a single string value.
 */
import { QueryClientProvider } from '@tanstack/react-query';
import { NowPlayingDock } from '#page/components/media/now-playing-dock.tsx';
import { KitProvider } from '#page/components/ui/kit-provider.tsx';
import { Select, SelectContent, SelectItems, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { Toaster } from '#page/components/ui/toaster.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { setAppLanguage, useTranslation } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { ModelInstallSync } from '#page/lib/models/install-jobs.ts';
import { appearanceScales, useAppearance } from '#page/lib/theme/appearance.ts';
import { AVAILABLE_PALETTES, type ThemeMode } from '#page/lib/theme/preferences.ts';
import { useTheme } from '#page/lib/theme/theme.ts';
import { ButtonSection } from './buttons.tsx';
import { ChoiceSection } from './choices.tsx';
import { DeviceSection, DownloadSection, FailureSection } from './downloads.tsx';
import { FieldSection } from './fields.tsx';
import { FloatingSection } from './floating.tsx';
import { LanguageSection } from './languages.tsx';
import { MediaSection } from './media.tsx';
import { ModelSection } from './models.tsx';
import { PaletteSection } from './palettes.tsx';
import { installStateClasses } from './state-classes.ts';
import { PanelSection } from './panels.tsx';
import { SettingsKitSection } from './settings.tsx';
import { StatusSection } from './status.tsx';
import { TakesSection } from './takes.tsx';
import { VoiceSection } from './voices.tsx';

// Runs once, when the module is first loaded and so before the page can render. Inside the
// component it would run again with each render.
installStateClasses();

/** Every control in every state, for the eyes of whoever builds screens. Only the development server has this page. */
export function KitPage() {
  // Context reaches only what is nested inside its provider, so sections, dock and toaster all
  // belong within both. In the column, min-h-0 lets the main area shrink below the height of its
  // content, which makes it scroll while toolbar and dock stay in place. The content width is the
  // smaller of 44rem and the available width less 3rem: at 40rem it is 37rem, at 60rem it is
  // 44rem.
  return (
    <QueryClientProvider client={queryClient}>
      <KitProvider>
        <ModelInstallSync />
        <div className="flex h-full flex-col">
          <Toolbar />
          <main className="min-h-0 flex-1 overflow-y-auto">
            <div className="mx-auto grid w-[min(100%-3rem,44rem)] grid-cols-[minmax(0,1fr)] gap-10 py-6">
              <ButtonSection />
              <FieldSection />
              <ChoiceSection />
              <FloatingSection />
              <MediaSection />
              <LanguageSection />
              <VoiceSection />
              <PanelSection />
              <SettingsKitSection />
              <StatusSection />
              <TakesSection />
              <ModelSection />
              <DownloadSection />
              <DeviceSection />
              <FailureSection />
              <PaletteSection />
            </div>
          </main>
          <NowPlayingDock />
        </div>
        <Toaster />
      </KitProvider>
    </QueryClientProvider>
  );
}

/**
 * Puts the default entry ahead of the available palettes and reduces those to the value and label
 * that the select needs.
 */
const palettes = [
  { value: 'default', label: 'Studio' },
  ...AVAILABLE_PALETTES.map(({ id, label }) => ({ value: id, label })),
];

function Toolbar() {
  // The palette is saved under the key held in theme.theme: if that is "dark", choosing "default"
  // sends { dark: "default" }. An empty choice is ignored. The cast on mode holds only while the
  // choices listed below are all members of ThemeMode.
  const theme = useTheme();
  const appearance = useAppearance();
  // Direction isn't stored separately but follows from the language. Choosing "rtl" therefore
  // switches the language to Arabic and "ltr" to English, which changes the texts as well.
  const { i18n } = useTranslation();
  return (
    <header className="flex min-h-[52px] flex-wrap items-center gap-x-4 gap-y-1 border-b px-6 py-1">
      <h1 className="text-base font-semibold">Controls</h1>
      <Select
        items={palettes}
        value={theme.paletteId}
        onValueChange={(id) => id && theme.updateTheme({ [theme.theme]: id })}
      >
        <SelectTrigger aria-label="Theme" className="w-44">
          <SelectValue />
        </SelectTrigger>
        <SelectContent>
          <SelectItems items={palettes} />
        </SelectContent>
      </Select>
      <Choice
        label="Mode"
        value={theme.mode}
        choices={['light', 'dark', 'system']}
        onChange={(mode) => theme.setTheme(mode as ThemeMode)}
      />
      <Choice
        label="Scale"
        value={String(appearance.scale)}
        choices={appearanceScales.map(String)}
        onChange={(value) => {
          // Choice deals in strings, so the number is found again by comparing string forms. This
          // returns a member of the list with its exact type, which parsing the text would not.
          const scale = appearanceScales.find((one) => String(one) === value);
          // No match gives undefined, and the check keeps that out of the update.
          if (scale) appearance.update({ scale });
        }}
      />
      <Choice
        label="Direction"
        value={i18n.dir(i18n.language)}
        choices={['ltr', 'rtl']}
        onChange={(direction) => void setAppLanguage(direction === 'rtl' ? 'ar' : 'en')}
      />
      <Choice
        label="Panels"
        value={appearance.glass ? 'glass' : 'solid'}
        choices={['glass', 'solid']}
        onChange={(value) => appearance.update({ glass: value === 'glass' })}
      />
    </header>
  );
}

/**
 * Wraps the single value in an array for the toggle group and unwraps the first entry on change.
 * If the pressed item is pressed again and the array comes back empty, value is undefined and
 * onChange isn't called, so one choice stays selected. Choices double as keys and labels and must
 * be distinct and not empty.
 */
function Choice(props: { label: string; value: string; choices: string[]; onChange: (value: string) => void }) {
  return (
    <ToggleGroup
      aria-label={props.label}
      size="sm"
      spacing={0.5}
      value={[props.value]}
      onValueChange={([value]) => value && props.onChange(value)}
    >
      {props.choices.map((choice) => (
        <ToggleGroupItem key={choice} value={choice}>
          {choice}
        </ToggleGroupItem>
      ))}
    </ToggleGroup>
  );
}
