import { SECRET_MASK } from './secret-mask';

/** Names that the instrument may put after a colon. Anything else can be a password under a mistyped name. */
const harmlessName = String.raw`(?:SETETH|IPMETHOD|IP|NETMASK|GATEWAY|PASSWORD|\*{8})`;
const harmlessEnd = new RegExp(String.raw`^(?:: ${harmlessName})?(?:["'](?:,.*)?(?:\*[0-9A-F]{2})?)?$`, 'i');

/** Masks what the instrument quotes in its reason for refusing SETETH. The text may begin with an opening quote. */
export function maskRefusalReason(text: string): string {
  const [, start, words, end] = /^([^"']*["'])?([^:="']*)(.*)$/.exec(text)!;
  if (harmlessEnd.test(end)) return text;
  return `${start ?? ''}${words}: ${SECRET_MASK}${start?.at(-1) ?? ''}`;
}
