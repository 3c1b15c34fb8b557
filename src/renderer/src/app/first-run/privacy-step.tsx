import { PrivacySettings } from '#page/features/settings/privacy/privacy-settings.tsx';
import { privacyQuestions } from './setup-steps.ts';

/** Tells of each question whether it still needs an answer. */
export function PrivacyStep({ onAsking }: { onAsking: (question: number, asking: boolean) => void }) {
  return (
    <>
      {privacyQuestions.map((Question, row) => (
        <Question key={row} onRequirementChange={(required) => onAsking(row, required)} />
      ))}
      <PrivacySettings showAnalytics={false} />
    </>
  );
}
