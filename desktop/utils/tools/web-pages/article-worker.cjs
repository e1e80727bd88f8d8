// Runs as text in a thread of its own: on pages made for it, these libraries need minutes and gigabytes.
const { parentPort, workerData } = require('node:worker_threads');
const { Readability } = require(workerData.readabilityPath);
const { parseHTML } = require(workerData.domPath);

/** Authors may leave out the outermost elements, and the parser does not add them as browsers do. */
function complete(html) {
  if (/<html\b/i.test(html) && /<body\b/i.test(html)) return html;
  return `<html><body>${html.replace(/<\/?(?:html|head|body)\b[^<>]*>/gi, '')}</body></html>`;
}

const { document } = parseHTML(complete(workerData.html));
// Their notices may be longer than the article, and would be taken for it.
for (const element of document.querySelectorAll('div, section, aside, dialog, form')) {
  if (workerData.consentNotice.test(`${element.className} ${element.id}`)) element.remove();
}
// Classes tell what is no part of a heading.
const article = new Readability(document, { keepClasses: true }).parse();
parentPort.postMessage(article?.content ?? '');
