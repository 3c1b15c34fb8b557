/** A path in an error of the system. The name itself may hold quotes: only what follows tells its end. */
const QUOTED_PATH = /'((?:[A-Za-z]:)?[\\/].*?)'(?=$|[),;]| -> ')/gm;
/** Whoever helps needs to know which list or part of the application can't be read. */
const OWN = /[\\/][a-z\d._-]+\.(?:json|[cm]?js|node)$/;

/**
 * For logs that others get to read: of each quoted path the folder and the ending. The name of a file is often the title of
 * somebody's work.
 */
export const withoutFileNames = (text: string): string =>
  text.replace(QUOTED_PATH, (quoted, path: string) =>
    OWN.test(path) ? quoted : `'${path.replace(/[^\\/]+?(\.\w{1,5})?$/, '…$1')}'`,
  );
