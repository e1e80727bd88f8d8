/** Who is told what by a scan, before the first one. */
export function SearchServices() {
  return (
    <p className="text-ink-faint text-xs">
      A scan looks up your interests on the web. DuckDuckGo and Google News see their names, or Tavily alone
      if you have added its key.
    </p>
  );
}
