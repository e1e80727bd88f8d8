/** What the user sees in their browser after they have decided on X's own page. */
export function renderCallbackPage(isConnected: boolean, message: string): string {
  const title = isConnected ? 'Twitter Connected' : 'Connection Failed';
  // The message may carry text from the query or from X, so it is escaped before it enters the
  // page. The ampersand goes first: "a<b" becomes "a&lt;b", while the other order would turn it
  // into "a&amp;lt;b". Quotes can stay, as the text stands between tags.
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<style>
body { margin: 0; min-height: 100vh; display: grid; place-items: center; background: #0f1115; color: #d6d9e0; font: 16px/1.5 system-ui, sans-serif }
main { max-width: 28rem; margin: 1rem; padding: 2rem; border: 1px solid #2a2e37; border-radius: 12px; background: #171a21; text-align: center; overflow-wrap: anywhere }
h1 { margin: 0 0 .75rem; font-size: 1.25rem; color: ${isConnected ? '#4ade80' : '#f87171'} }
p { margin: .5rem 0 }
</style>
</head>
<body>
<main>
<h1>${title}</h1>
<p>${message.replaceAll('&', '&amp;').replaceAll('<', '&lt;')}</p>
<p>You can close this tab and return to Kestrelbay.</p>
</main>
</body>
</html>
`;
}
