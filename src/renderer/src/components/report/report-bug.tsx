import { contactLinks } from '#page/lib/contact-links.ts';
import { latePart } from '../late-part.tsx';
import type { ButtonProps } from '../ui/button.tsx';

export interface ReportBugProps {
  /** What went wrong, where that is known. */
  error?: unknown;
  /** The report is about the installation of the runtime. */
  setup?: boolean;
  variant?: ButtonProps['variant'];
}

const ReportButton = latePart<ReportBugProps>(async () => (await import('./report-button.tsx')).ReportButton);

/** Opens a report about a bug in the browser, filled in. Nothing shows where reports can't be sent. */
export const ReportBug = (props: ReportBugProps) => contactLinks().issues && <ReportButton {...props} />;
