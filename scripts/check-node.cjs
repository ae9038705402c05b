// Loaded before the other code of `npm start`, `npm test` and more commands. It uses old syntax only, because the
// versions of Node that it reports, such as 12 and 18 of older Linux systems, can't read that code.
// eslint-disable-next-line @typescript-eslint/no-require-imports -- Node 12 has no other way to read JSON
const { engines } = require('../package.json');

const ranges = engines.node.split(' || ').map((range) => {
  const [, sign, major, minor] = /^(\^|>=)(\d+)\.(\d+)$/.exec(range);
  return { isOneMajor: sign === '^', major: Number(major), minor: Number(minor) };
});
const [major, minor] = process.versions.node.split('.').map(Number);
const isSupported = ranges.some(
  (range) => (major === range.major && minor >= range.minor) || (!range.isOneMajor && major > range.major),
);
if (!isSupported) {
  const versions = ranges.map((range) => {
    const first = `${range.major}.${range.minor} or later`;
    return range.isOneMajor ? `Node ${range.major} (${first})` : `Node ${first}`;
  });
  console.error(`This application needs ${versions.join(', or ')}. This is Node ${process.versions.node}.`);
  console.error('Install a newer version from https://nodejs.org, then try again.');
  process.exit(1);
}
