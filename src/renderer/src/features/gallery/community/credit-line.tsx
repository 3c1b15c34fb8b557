/*
 * Draws the line under a shared voice: its author, linked where authorPage yields an address, then
 * licence and language. The dot between them appears only when both sides have something to show.
 */
import { languageLabel } from '#page/lib/languages/name-languages.ts';
import { joinFacts } from '#page/i18n/joined.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { outsideLink } from '#page/lib/outside-link.ts';
import type { CommunityItem } from '#shared/wire/gallery.ts';
import { authorPage } from './community.ts';

/** Who shares a voice, under which terms, and in which language it speaks. */
export function CreditLine({ item }: { item: CommunityItem }) {
  const { t, i18n } = useTranslation();
  const { author, license, language } = item;
  // Null for a missing author or one that cannot be a handle; the name is then shown as plain
  // text. It sits in bdi so that a right-to-left name does not reorder the facts beside it.
  const page = authorPage(author);
  const rest = joinFacts([license, language && languageLabel(language, i18n.language)]);
  return (
    <p className="truncate text-xs text-muted-foreground">
      {page ? (
        <a
          title={t('gallery.community_author_profile', { author: author ?? '' })}
          className="rounded-sm underline-offset-3 hover:text-foreground hover:underline"
          {...outsideLink(page)}
        >
          <bdi>{author}</bdi>
        </a>
      ) : (
        <bdi>{author}</bdi>
      )}
      {author && rest && ' · '}
      {rest}
    </p>
  );
}
