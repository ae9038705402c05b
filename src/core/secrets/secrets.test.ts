/*
 * Checks that a password is hidden in commands, replies and error texts, both by `maskSecrets` on
 * a whole text and by `SecretMasker` on text in pieces. The tests with damaged lines, odd
 * spellings and refusals search the output for remains of a known password, while the table of
 * cases compares it exactly. A masker keeps state, so each run starts with a new one and sets the
 * request, if there is one, before the text that answers it.
 */
import { describe, expect, it } from 'vitest';
import { maskSecrets } from './mask-secrets';
import { SecretMasker } from './secret-masker';

/**
 * `request` is the command that the text answers. A lone `"hunter2"` has no name beside it, so
 * `GETETH,PASSWORD` has to tell that it is secret. Where a password in a frame is masked, the
 * checksum behind it is expected to go too, while the `*37` of the OK line stays.
 */
const cases: [what: string, text: string, masked: string, request?: string][] = [
  ['a setting', 'SETETH,PASSWORD="hunter2",IP="10.0.0.1"', 'SETETH,PASSWORD="********",IP="10.0.0.1"'],
  ['any case, blanks', 'seteth,password = "hunter2"\r\n', 'seteth,password = "********"\r\n'],
  ['no quotes', 'SETETH,PASSWORD=hunter 2,IP="1"', 'SETETH,PASSWORD=********,IP="1"'],
  ['a comma and a quote inside', 'SETETH,PASSWORD="a,b"c",IP="1"', 'SETETH,PASSWORD="********",IP="1"'],
  ['an NMEA frame', '$PKRV,SETETH,PASSWORD="hunter2"*5A', '$PKRV,SETETH,PASSWORD="********"'],
  [
    'an argument that the instrument quotes in its error text',
    `101,"Unknown argument: PASSWORD:"hunter2"","ETH"\r\n`,
    `101,"Unknown argument: PASSWORD:"********"","ETH"\r\n`,
  ],
  ['the same in a message', `failed with 'Password: "a b"'`, `failed with 'Password: "********"'`],
  [
    'a colon without quotes',
    'Unknown argument: password:hunter 2\r\n',
    'Unknown argument: password:********\r\n',
  ],
  ['single quotes', `PASSWORD='a,b', PASSWORD:'c'`, `PASSWORD='********', PASSWORD:'********'`],
  ['a quoted name', `'Password'=x,"PASSWORD" : "y"`, `'Password'=********,"PASSWORD" : "********"`],
  ['a name without a sign', 'Unknown argument: PASSWORD "x"', 'Unknown argument: PASSWORD "********"'],
  ['JSON', '{"ip":"1","password":"hunter2"}', '{"ip":"1","password":"********"}'],
  ['an empty password', 'SETETH,PASSWORD="",IP="1"', 'SETETH,PASSWORD="",IP="1"'],
  ['a message around it', `"SETETH,PASSWORD="x" failed`, `"SETETH,PASSWORD="********" failed`],
  [
    'a message with a reason',
    `Command SETETH,PASSWRD="x,y" failed with 'Unknown argument, PASSWRD'`,
    `Command SETETH,******** failed with 'Unknown argument, PASSWRD'`,
  ],
  [
    'only what is no other parameter',
    'SETETH,IPMETHOD="STATIC",IP=10.0.0.1,PASSWORT="x",IP="1",y,NETMASK="255.0.0.0",GATEWAY=""',
    'SETETH,IPMETHOD="STATIC",IP=10.0.0.1,********,NETMASK="255.0.0.0",GATEWAY=""',
  ],
  [
    'a reply without labels',
    '"DHCP","10.0.0.1","255.255.255.0","10.0.0.254","hunter2"\r\nOK\r\n',
    '"DHCP","10.0.0.1","255.255.255.0","10.0.0.254","********"\r\nOK\r\n',
  ],
  ['a single value', '"hunter2"\r\nOK\r\n', '"********"\r\nOK\r\n', 'GETETH,PASSWORD\r\n'],
  ['chosen values', '"1","hunter2"\r\nOK\r\n', '"1","********"\r\nOK\r\n', 'GETETH,IP,PASSWORD'],
  ['a refusal', 'ERROR\r\n', 'ERROR\r\n', 'GETETH,PASSWORD'],
  ['a critical error', 'CRITICAL SYSTEM ERROR\r\n', 'CRITICAL SYSTEM ERROR\r\n', 'GETETH,PASSWORD'],
  [
    'a framed reply',
    '$PKRV,GETETH,PASSWORD="hunter2"*12\r\n$PKRV,OK*37\r\n',
    '$PKRV,GETETH,PASSWORD="********"\r\n$PKRV,OK*37\r\n',
    '$PKRV,GETETH,PASSWORD*0F\r\n',
  ],
  [
    'one of all settings',
    '$PKRV,GETALL,CMD=GETETH,IPMETHOD="DHCP",IP="1"*7A\r\nSETETH,IP="1",PASSWORD="hunter2"\r\n',
    '$PKRV,GETALL,CMD=GETETH,IPMETHOD="DHCP",IP="1"*7A\r\nSETETH,IP="1",PASSWORD="********"\r\n',
    '$PKRV,GETALL*24',
  ],
  ['other replies', '"DHCP","1"\r\n', '"DHCP","1"\r\n', 'GETETH,IPMETHOD,IP'],
  ['the prompt', 'Please enter password:\r\n', 'Please enter password:\r\n'],
  ["another family's settings", 'GETETH,DHCP="ON",IP="10.0.0.1"', 'GETETH,DHCP="ON",IP="10.0.0.1"'],
  ['a number that is no address', 'SETETH,IP="1234"', 'SETETH,********'],
  ['the names that are asked for', '$PKRV,GETETH,IP, password*00', '$PKRV,GETETH,IP, password*00'],
  ['limits', '"[]";"[]"\r\n', '"[]";"[]"\r\n', 'GETETHLIM,IP,PASSWORD'],
];

const reply = '"STATIC","10.0.0.1","255.255.255.0","10.0.0.254","Hunter2"';
const script = 'SETETH,IPMETHOD="DHCP",IP="10.0.0.1",PASSWORD="Hunter2"';

it.each([
  ['GETETH\r\n', reply],
  ['$PKRV,GETETH*12\r\n', reply],
  ['GETETH,IP,PASSWORD', '"10.0.0.1","Hunter2"'],
  ['GETALL', script],
  ['LISTCFG', script],
  ['$PKRV,GETETH*3C', `$PKRV,GETETH,IPMETHOD="DHCP",IP="1",NETMASK="",GATEWAY="",PASSWORD="Hunter2"*3C`],
])('masks the password in a reply to %j, whichever byte is damaged or missing', (request, line) => {
  const damages = [...line].flatMap((_, at) =>
    [',', '"', '=', 'x', ' ', ''].map((byte) => line.slice(0, at) + byte + line.slice(at + 1)),
  );
  for (const damaged of damages) {
    // `Object.assign` goes through the setter, so the masker chooses its line mask here, before
    // the first byte.
    const masker = Object.assign(new SecretMasker(), { request });
    const text = [...`${damaged}\r\nOK\r\n`].map((byte) => masker.mask(byte)).join('');
    // Two overlapping parts find a leaked password even if its start is damaged: without the H,
    // `unter` remains, and in `H,nter2` it is `nter2`.
    expect(text, damaged).not.toMatch(/unter|nter2/);
    expect(text).toContain('OK\r\n');
    expect(maskSecrets(`${damaged}\r\n`, request), damaged).not.toMatch(/unter|nter2/);
  }
});

/**
 * Wrong names, signs and quotes. In `PASSWORD="a,IP=1,Hunter2"`, a split at the commas would make
 * the password a field of its own, behind what looks like a valid `IP`.
 */
const spellings = [
  ...['PASSWRD="Hunter2"', 'PASSWORD:"Hunter2"', 'PASSWORD "Hunter2"', "PASSWORD='Hunter2'", '"Hunter2"'],
  ...['Hunter2', 'PASSWORD="Hunter2', 'PASSWORD="a,IP=1,Hunter2"', 'IP="Hunter2"', 'Hunter2=PASSWORD'],
];
const frames = [
  (fields: string) => `SETETH,${fields}`,
  (fields: string) => ` seteth ,IP="10.0.0.1",${fields}`,
  (fields: string) => `$PKRV,SETETH,${fields},IP="10.0.0.1"*5A`,
  (fields: string) => `SETETH ${fields}`,
  (fields: string) => `> SETETH,IP="10.0.0.1"${fields}`,
  (fields: string) => `SETETH,${'x'.repeat(5000)}${fields}`, // longer than the part of a line that is kept
];
it.each(spellings)('masks the password in SETETH if it is written as %s', (fields) => {
  for (const frame of frames) {
    const line = frame(fields);
    expect(maskSecrets(line)).not.toMatch(/unter|nter2/);
    // Cuts in the last 60 characters are enough to split the fields at every place: the longest
    // spelling has 25 characters, and at most 17 follow it in a frame.
    for (let cut = Math.max(0, line.length - 60); cut <= line.length; cut++) {
      const masker = new SecretMasker();
      // The line end is a piece of its own, because a line that is held back comes out only when
      // it is complete. Without it, a leak at that moment would go unseen.
      const pieces = [line.slice(0, cut), line.slice(cut), '\r\n'];
      expect(pieces.map((piece) => masker.mask(piece)).join('')).not.toMatch(/unter|nter2/);
    }
  }
});

const arguments_ = [
  'PASSWRD:"Hunter2"',
  'PASSWRD:Hunter2',
  'PASSWRD "Hunter2"',
  '"Hunter2"',
  'Hunter2',
  'IP:"a,Hunter2"',
];
/**
 * The reason stands in quotes but can contain quotes itself, as in `"Unknown argument:
 * "Hunter2""`, so the first inner quote does not end it.
 */
const reasonReplies = [
  (reason: string) => `101,"${reason}","ETH"`,
  (reason: string) => `"${reason}"`,
  (reason: string) => `$PKRV,GETERROR,NUM=101,STR="${reason}",LIM=""*5A`,
];

describe('the reason why the instrument refused SETETH', () => {
  // Plays a whole exchange on one masker and returns the line with the reason. `ERROR` makes the
  // masker remember the refused command, the exchange about `ID` must not replace it, and
  // `GETERROR` then selects the mask for reasons if that command was SETETH.
  function replyTo(refused: string, reply: string): string {
    const masker = new SecretMasker();
    masker.request = `${refused}\r\n`;
    const error = [...'ERROR\r\n'].map((byte) => masker.mask(byte)).join('');
    masker.request = 'ID\r\n';
    masker.mask('"Talvane",300000\r\nOK\r\n');
    masker.request = 'GETERROR\r\n';
    const reason = [...`${reply}\r\nOK\r\n`].map((byte) => masker.mask(byte)).join('');
    // `.` matches no line break, so exactly one line may stand between the refusal and the final
    // OK.
    expect(error + reason).toMatch(/^ERROR\r\n.*\r\nOK\r\n$/);
    return reason.split('\r\n')[0];
  }

  it.each(arguments_)('does not show the mistyped password %s', (argument) => {
    const reason = `Unknown argument: ${argument}`;
    for (const reply of reasonReplies) {
      const shown = replyTo('SETETH,********', reply(reason));
      expect(shown).toContain('"Unknown argument: ********"');
      expect(shown).not.toContain('unter');
    }
    expect(maskSecrets(`Command SETETH,${argument} failed with '${reason}'`)).toMatch(
      /^Command SETETH,.* failed with 'Unknown argument: \*{8}'$/,
    );
  });

  it('does not show the password if the refusal itself was lost among the records of a measurement', () => {
    const masker = Object.assign(new SecretMasker(), { request: 'SETETH,********\r\n' });
    // No reply comes between the requests. When `GETALTI` is set, SETETH has not been accepted, so
    // the setter keeps it as the refused command, and `GETERROR` finds it there.
    for (const request of ['GETALTI\r\n', 'GETERROR\r\n']) masker.request = request;
    expect(masker.mask('101,"Unknown argument: Hunter2","ETH"\r\n')).not.toContain('unter');
  });

  it('stays readable if it quotes nothing, and for other commands', () => {
    for (const reason of ['Invalid value for argument: IP', 'SETETH is not allowed in this mode']) {
      for (const reply of reasonReplies) {
        expect(replyTo('SETETH,IP="1",PASSWORD="********"', reply(reason))).toBe(reply(reason));
      }
    }
    // This reason does quote an argument, but it must stay readable because the refused command is
    // not SETETH.
    const reply = '101,"Unknown argument: PLL","PL=([-20;0])"';
    expect(replyTo('SETALTI,PLL=3', reply)).toBe(reply);
  });
});

describe('secrets in command text', () => {
  it.each(cases)('masks %s', (_what, text, masked, request) => {
    expect(maskSecrets(text, request)).toBe(masked);
    expect(maskSecrets(masked, request)).toBe(masked);
  });

  it.each(cases)('masks %s when cut anywhere', (_what, unfinished, maskedText, request = '') => {
    // Completes the last line, so that the masker gives out what it holds back.
    const [text, masked] = [`${unfinished}\r\n`, `${maskedText}\r\n`];
    // Tries every pair of cuts, including those that leave empty pieces. A text of 9 characters,
    // such as `ERROR` with two line ends, is cut in 10 + 9 + … + 1 = 55 ways.
    for (let first = 0; first <= text.length; first++) {
      for (let second = first; second <= text.length; second++) {
        const masker = new SecretMasker();
        masker.request = request;
        const pieces = [text.slice(0, first), text.slice(first, second), text.slice(second)];
        // The exact comparison also notices text that is lost or returned twice at a cut, which
        // depends on the masker's count of characters already shown.
        expect(pieces.map((piece) => masker.mask(piece)).join('')).toBe(masked);
      }
    }
  });
});
