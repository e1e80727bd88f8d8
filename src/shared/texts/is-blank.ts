/** Whether nobody could see anything of a text: some characters that are no white space show nothing either. */
export function isBlank(text: string): boolean {
  return !/[^\s\p{Cc}\p{Default_Ignorable_Code_Point}]/u.test(text);
}
