/** All texts below an element. Each may be replaced while one goes through them. */
export function listTextNodes(root: Element): Text[] {
  return listNodes<Text>(root, NodeFilter.SHOW_TEXT);
}

/** The same for comments. */
export function listCommentNodes(root: Element): Comment[] {
  return listNodes<Comment>(root, NodeFilter.SHOW_COMMENT);
}

function listNodes<Kind extends Node>(root: Element, kind: number): Kind[] {
  const walker = document.createTreeWalker(root, kind);
  const found: Kind[] = [];
  while (walker.nextNode()) found.push(walker.currentNode as Kind);
  return found;
}
