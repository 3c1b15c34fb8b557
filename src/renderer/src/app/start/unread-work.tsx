/*
 * Draws a waiting screen into the `root` element and holds the caller until the reading succeeds
 * or the button is pressed. Both ways settle the same promise, so whichever comes first ends the
 * wait. The screen is then unmounted, and only after that does the caller go on.
 */
import { createRoot } from 'react-dom/client';
import { BrandMark } from '#page/components/brand-mark.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { readyToDraw } from '#page/i18n/runtime.ts';

/**
 * Shown in the studio's place until the work has been read, or somebody starts without it: the studio would write over
 * what it doesn't know.
 */
export async function waitForWork(read: Promise<unknown>): Promise<void> {
  await readyToDraw;
  const root = createRoot(document.getElementById('root')!);
  // Only a fulfilled `read` resolves this; the value is dropped, so the caller can't tell here
  // which way the wait ended.
  await new Promise<unknown>((resolve) => {
    root.render(<UnreadWork onStart={() => resolve(undefined)} />);
    void read.then(resolve);
  });
  // Leaves the element empty again, since React wants one root per container at a time.
  root.unmount();
}

function UnreadWork({ onStart }: { onStart: () => void }) {
  const { t } = useTranslation();
  return (
    <div className="flex h-dvh flex-col">
      <header className="title-bar px-3.5">
        <BrandMark className="size-5" />
        <span className="text-base font-semibold">{t('app.name')}</span>
      </header>
      <main className="min-h-0 flex-1 overflow-y-auto">
        <div className="mx-auto grid w-[min(100%-2*var(--margin),40rem)] justify-items-start gap-5 pt-[clamp(1.5rem,9vh,5rem)] pb-6">
          <div role="alert" className="grid gap-3">
            <Spinner className="size-5 text-muted-foreground" />
            <h1 className="text-xl font-semibold">{t('app.unread')}</h1>
            <p className="text-muted-foreground">{t('app.unread_body')}</p>
          </div>
          <Button variant="outline" onClick={onStart}>
            {t('app.unread_start')}
          </Button>
        </div>
      </main>
    </div>
  );
}
