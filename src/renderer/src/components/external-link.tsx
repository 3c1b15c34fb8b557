import { ExternalLink as LinkIcon } from 'lucide-react';
import { useState, type MouseEvent, type ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { cn } from '#page/lib/cn.ts';
import { openWebLink, webLink } from '#page/lib/web-link.ts';
import { Button, type ButtonProps } from './ui/button.tsx';

interface ExternalLinkProps {
  href: string | null | undefined;
  children: ReactNode;
  showIcon?: boolean;
  variant?: ButtonProps['variant'];
  className?: string;
}

/** A web address as a small button that opens in the user's browser. Nothing shows for any other kind of address. */
export function ExternalLink({ href, children, showIcon = true, variant = 'outline', className }: ExternalLinkProps) {
  const { t } = useTranslation();
  const [refused, setRefused] = useState(false);
  const address = webLink(href);
  if (!address) return null;

  const open = (event: MouseEvent) => {
    setRefused(false);
    if (!getBridge()) return;
    event.preventDefault();
    openWebLink(address).catch(() => setRefused(true));
  };
  return (
    <>
      <Button
        variant={variant}
        size="sm"
        // Names of other services can be longer than a narrow column.
        className={cn('h-auto min-h-7 max-w-full py-0.5 text-start whitespace-normal', className)}
        onClick={open}
        render={<a href={address} target="_blank" rel="noreferrer" />}
      >
        {showIcon && <LinkIcon aria-hidden />}
        {children}
      </Button>
      {refused && (
        <span role="alert" className="text-xs text-destructive-foreground">
          {t('common.error')}
        </span>
      )}
    </>
  );
}
