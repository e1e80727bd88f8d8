// Runs as text in a thread of its own: some texts take seconds.
const { pathToFileURL } = require('node:url');
const { parentPort, workerData } = require('node:worker_threads');

/** Markdown right below a block of HTML would be taken for a part of it. */
const HTML_END = /(<\/(?:p|h[1-6]|ul|ol|pre|blockquote|table|div)>[ \t]*\n)(?=[^\s<])/gi;

async function render({ rendererPath, markdown }) {
  const { Marked } = await import(pathToFileURL(rendererPath));
  const marked = new Marked({
    gfm: true,
    breaks: true,
    // Footnotes look like definitions of links, which readers never see.
    tokenizer: { def: (text) => (/^ {0,3}\[\^/.test(text) ? undefined : false) },
    renderer: { checkbox: ({ checked }) => (checked ? '☑ ' : '☐ ') },
  });
  return marked.parse(markdown.replace(HTML_END, '$1\n'), { async: false });
}

render(workerData).then((html) => parentPort.postMessage(html));
