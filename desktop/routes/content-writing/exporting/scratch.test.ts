/*
 * Sends one piece through its three exports, against a test server and with a real browser for the
 * PDF. It compares nothing: it prints the status and headers and leaves the results in a folder
 * under /tmp to be looked at. That folder must exist beforehand, since writeFile does not create
 * it.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import sharp from 'sharp';
import { test } from 'vitest';
import { startTestServer } from '../../../server/test-server.js';
import { findBrowser } from '../../../shell/browser/find-browser.js';
import { printToPdf } from '../../../shell/browser/print-to-pdf.js';

test('x', { timeout: 60000 }, async () => {
  const api = await startTestServer();
  await mkdir(join(api.profileDir, 'files/images'), { recursive: true });
  // Wider than the 500 that parseBlocks allows, while the small picture below fits as it is.
  const png = await sharp({ create: { width: 1000, height: 500, channels: 3, background: 'teal' } })
    .png()
    .toBuffer();
  // The space and the brackets in the name try out addresses that need escaping or hold brackets
  // themselves.
  await writeFile(join(api.profileDir, 'files/images/a (1).png'), png);
  const small = (
    await sharp({ create: { width: 60, height: 40, channels: 3, background: 'orange' } })
      .jpeg()
      .toBuffer()
  ).toString('base64');
  // Backslashes and backticks are escaped for the template literal, so `\\*` reaches the piece as
  // `\*`, while `\f` becomes a real form feed.
  const draft = `# Quiet tools for loud days

The *quick* **brown** fox \\*jumps\\* over \`code\` and [a link](https://en.wikipedia.org/wiki/Fox_(animal) "Fox"), with **bold [inside](https://example.org)** and a\fform feed.
Second line of it. See [this](javascript:alert(1)).

![A teal bay](/api/fs/raw?filePath=images%2Fa%20(1).png&projectId=profile)

![Tiny](data:image/jpeg;base64,${small})

![Missing](/api/settings)

## First steps

1. One
2. Two

Text between.

1. Again one
2. Again two

- A bullet with _underscores_
  - nested

---

### Deeper

> A quote that matters

| Tool | Price |
| --- | --- |
| Anchor | 5 € |

- [x] done
- [ ] open

\`\`\`js
const a = '<p style="color:red">Hello</p>';
\`\`\`

<iframe src="https://example.org">x</iframe> <your-name> <script>alert(1)</script>

日本語 and émojis 🚢.
`;
  const { body } = await api.post('/content/pieces', {
    writingType: 'blog',
    title: 'Café & 日本 "tools"',
    draft,
  });
  const id = body.piece.id;
  for (const e of ['md', 'docx', 'pdf']) {
    const r = await api.request(`/content/pieces/${id}/export.${e}?dateprefix=2026-05-01`);
    console.log(r.status, r.headers.get('content-disposition'), r.headers.get('content-type'));
    const bytes = Buffer.from(await r.arrayBuffer());
    if (r.status !== 200) console.log(String(bytes));
    await writeFile(`/tmp/20-studio-sources/out.${e}`, bytes);
  }
  // Needs the loop above to have run, because the test shell only records what it was asked to
  // print. The browser then prints that same page, and its PDF replaces the one from the loop.
  const html = api.host.shell.record.printed[0]!.html;
  await writeFile('/tmp/20-studio-sources/out.html', html);
  await writeFile(
    '/tmp/20-studio-sources/out.pdf',
    await printToPdf(findBrowser()!, html, api.host.shell.record.printed[0]!.options),
  );
});
