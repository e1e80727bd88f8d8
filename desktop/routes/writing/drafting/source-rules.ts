/** What stands where a release needs a quote that nobody has given yet. */
export const QUOTE_PLACEHOLDER =
  '"[QUOTE — provide via the Quotations field or replace before publishing]" attributed to "[Spokesperson Name], [Title]"';

/**
 * Here the URLs of sources serve for checking and must stay out of the text, while the blog rules
 * demand links. The entries of `rules` carry no line breaks of their own, so whoever puts them
 * into a prompt has to supply the breaks.
 */
export const RELEASE_SOURCES = {
  heading:
    'SOURCE MATERIAL (use these as the factual basis for the announcement, attributed quotes, and supporting context):',
  rules: [
    'SOURCE USAGE (press release conventions):',
    '- Direct quotes of a named person stand in quotation marks with explicit attribution: "quote," said Name, Title at Company.',
    "- Where a source supplies a quote in the user's own words, use those words; do not paraphrase them.",
    '- Fold supporting data into the inverted-pyramid body, most important first.',
    '- URLs are reference material for fact-checking, NOT for inline linking.',
  ],
};

/**
 * The linking rule hangs on a literal `url:` line within a source: with one, the source has to be
 * linked, without one it is background. If that label changes where sources are listed, this
 * wording has to change with it.
 */
export const BLOG_SOURCES = {
  heading:
    'KNOWLEDGE SOURCES (engage with these as background research and link contextually — do not fabricate quotes or claims; do not invent sources):',
  rules: [
    'CITATION STYLE (blog-native — inline contextual linking):',
    '- Link each source that has a `url:` line inline, with a natural reading phrase as anchor text, at the point where its claim is engaged.',
    '- No footnote-style numbered references ([1], [2]) and no "## Sources" section.',
    '- Sources without a URL are background only.',
    '- COVERAGE REQUIREMENT: every source with a URL gets at least one inline link, unless it informs no sentence.',
    '- CRITICAL ANTI-PATTERN: research-framing phrases ("a recent study", "researchers found") are the anchors for the external source\'s URL. Never link internal pages while such mentions stay bare.',
    '- External and internal links are equal citizens in a roughly balanced mix.',
    '- Target overall link density: roughly 4-8 inline links across the article',
  ],
};

/**
 * Says again in short what the blog rules above say about links, footnote markers and anchors. A
 * change to the citation style has to be made in both places, or the model reads two rules that
 * disagree.
 */
export const LINK_REMINDER =
  'Reminder: external sources are linked inline at the point of relevance, with no footnote markers and no Sources section. Research-framing phrases ("a recent study", "researchers found") are the anchors for those URLs.';
