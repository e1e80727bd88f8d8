/** A place above the page that neither its styles nor its scripts reach. */
export function createOverlay(css) {
  const host = document.createElement('div');
  const root = host.attachShadow({ mode: 'open' });
  root.adoptedStyleSheets = [createSheet(css)];
  document.documentElement.append(host);
  return root;
}

/** Unlike a style element, a constructed sheet is allowed under every content policy. */
export function createSheet(css) {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);
  return sheet;
}

export function createElement(tag, attributes = {}, ...children) {
  const element = document.createElement(tag);
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
  element.append(...children);
  return element;
}
