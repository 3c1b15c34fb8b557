let installed = false;
let warned = false;

function warnOnce(): void {
  if (warned) return;
  warned = true;
  console.warn('Ondrelle: the page was changed outside the app (often browser translation); recovering.');
}

type NodeOperations = {
  removeChild: (this: Node, child: Node) => Node;
  insertBefore: (this: Node, node: Node, reference: Node | null) => Node;
};

/**
 * Page translators and extensions replace text nodes that React drew. React then fails on removing or inserting beside
 * a node that is no longer where it left it, and the whole page with it. This finds the node's real place instead.
 */
export function installForeignDomGuard(target: unknown = globalThis.Node): boolean {
  const operations = (target as { prototype?: Partial<NodeOperations> } | null | undefined)?.prototype;
  const { removeChild, insertBefore } = operations ?? {};
  if (installed || !operations || !removeChild || !insertBefore) return false;

  operations.removeChild = function (child) {
    if (child.parentNode === this) return removeChild.call(this, child);
    warnOnce();
    if (child.parentNode) removeChild.call(child.parentNode, child);
    return child;
  };
  operations.insertBefore = function (node, reference) {
    if (!reference || reference.parentNode === this) return insertBefore.call(this, node, reference);
    warnOnce();
    return insertBefore.call(this, node, null);
  };
  installed = true;
  return true;
}
