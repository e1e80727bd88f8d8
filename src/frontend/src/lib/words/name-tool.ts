/** Tools go by names for programs: `search_memory` reads "Search memory". */
export function nameTool(name: string): string {
  const words = name.replace(/[_.-]+/g, ' ').trim();
  return words.charAt(0).toUpperCase() + words.slice(1);
}
