import { ExternalLink } from 'lucide-react';
import { CopyButton } from '#page/components/copy-button.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { describeError } from '#page/lib/api/api-error.ts';
import { toast } from '#page/lib/toast.ts';
import { openWebLink } from '#page/lib/web-link.ts';

interface LinkActionsProps {
  url: string;
  copyLabel: string;
  openLabel: string;
}

/** What can be done with a link into the studio, on the computer that gives it out. */
export const LinkActions = ({ url, copyLabel, openLabel }: LinkActionsProps) => (
  <>
    <CopyButton iconOnly text={url} label={copyLabel} className="text-muted-foreground hover:text-foreground" />
    <IconTool
      label={openLabel}
      onClick={() => void openWebLink(url).catch((error: unknown) => toast.error(describeError(error)))}
    >
      <ExternalLink />
    </IconTool>
  </>
);
