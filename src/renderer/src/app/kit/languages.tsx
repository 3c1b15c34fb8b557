/*
 * Shows four language pickers with different props. The second is controlled by state held here,
 * while the others get fixed props and no change handler.
 */
import { useState } from 'react';
import { LanguagePicker } from '#page/components/languages/language-picker.tsx';
import { Row, Section } from './section.tsx';

/**
 * Codes and full names stand side by side. 'Thai' is not among them, which gives the third picker
 * a value outside its supported options.
 */
const spoken = ['en', 'de', 'fr', 'es', 'ar', 'ja', 'Portuguese (Brazil)', 'Portuguese (Portugal)'];

export function LanguageSection() {
  const [language, setLanguage] = useState('Portuguese (Portugal)');
  return (
    <Section title="Spoken languages">
      <Row>
        <LanguagePicker ariaLabel="Any language" />
        <LanguagePicker
          ariaLabel="Languages of an engine"
          value={language}
          onValueChange={setLanguage}
          supportedOptions={spoken}
          modelLabel="Model X"
          renderedDialects={['pt-BR']}
        />
        <LanguagePicker ariaLabel="Not spoken by the engine" value="Thai" supportedOptions={spoken} />
        <LanguagePicker ariaLabel="Disabled" value="English" disabled />
      </Row>
    </Section>
  );
}
