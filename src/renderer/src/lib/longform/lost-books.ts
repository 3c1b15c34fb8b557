import { readAs } from '#shared/utils/stored.ts';
import { getBridge } from '../bridge.ts';
import { hostCopies } from './book-copies.ts';
import { isDamaged, longformProject, projectLibrary } from './project-library.ts';

/** The ids of saved books that only the host's copies still have: whoever deletes a book deletes its copy first. */
export async function findLostBooks(): Promise<string[]> {
  // A change that is under way may have reached only one of both.
  await projectLibrary.flush();
  const [copies, books] = await Promise.all([
    hostCopies.list(),
    projectLibrary.list().catch((error: unknown) => {
      if (isDamaged(error)) return [];
      throw error;
    }),
  ]);
  return [...copies.keys()].filter((id) => !books.some((book) => book.id === id));
}

/** Takes them into the library again. Fails when one can't be read; the others are back all the same. */
export async function restoreLostBooks(ids: readonly string[]): Promise<void> {
  const host = getBridge()!.books;
  const read = await Promise.allSettled(
    ids.map(async (id) => {
      const text = new TextDecoder().decode(await host.readCopy(id));
      const book = readAs(longformProject, JSON.parse(text));
      if (!book) throw new Error('Invalid project');
      return book;
    }),
  );
  await projectLibrary.takeBack(read.flatMap((one) => (one.status === 'fulfilled' ? [one.value] : [])));
  const failed = read.find((one) => one.status === 'rejected');
  if (failed) throw failed.reason;
}
