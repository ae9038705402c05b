// What may know what. A room's front door is its index.ts: other rooms import from there and nowhere else.

const rooms = {
  host: [],
  protocol: [],
  records: ['protocol'],
  core: ['host/bridge'],
  device: ['core', 'protocol', 'records', 'host/bridge'],
  ui: ['core'],
  charts: ['ui', 'core'],
  pages: ['core', 'device', 'ui', 'charts', 'protocol', 'records'],
  conversion: ['protocol', 'records'],
};

// The bridge's types are the one thing that host and page share.
const bridgeTypes = '^src/host/bridge-types\\.ts$';

function allowed(from) {
  return rooms[from]
    .map((room) => (room === 'host/bridge' ? bridgeTypes : `^src/${room}/`))
    .concat(`^src/${from}/`);
}

const roomRules = Object.keys(rooms).map((room) => ({
  name: `${room}-knows-only-its-own`,
  severity: 'error',
  from:
    room === 'conversion'
      ? { path: '^src/conversion/', pathNot: '^src/conversion/page/' }
      : { path: `^src/${room}/` },
  to: { path: '^src/', pathNot: allowed(room) },
}));

module.exports = {
  forbidden: [
    { name: 'no-circles', severity: 'error', from: {}, to: { circular: true } },
    {
      name: 'front-door',
      comment: 'Other rooms import from index.ts only.',
      severity: 'error',
      from: { path: '^src/([^/]+)/' },
      to: {
        path: '^src/[^/]+/',
        pathNot: [
          '^src/$1/',
          '^src/[^/]+/index\\.ts$',
          '^src/records/families/[^/]+/index\\.ts$',
          '^src/(protocol|records)/talvane/index\\.ts$',
          '^src/charts/kit/index\\.ts$',
          bridgeTypes,
        ],
      },
    },
    {
      name: 'plain-rooms-import-no-framework',
      severity: 'error',
      from: { path: '^src/(protocol|records)/', pathNot: '\\.test\\.ts$' },
      to: { path: '(^|/)(vue|quasar|pinia|node_modules/@types/node)(/|$)' },
    },
    {
      name: 'plain-rooms-import-no-node',
      severity: 'error',
      from: {
        path: '^src/(protocol|records|core|device|ui|charts|pages|conversion)/',
        pathNot: '\\.test\\.ts$',
      },
      to: { dependencyTypes: ['core'] },
    },
    ...roomRules,
  ],
  options: {
    doNotFollow: { path: 'node_modules' },
    exclude: { path: '\\.test\\.ts$' },
    tsPreCompilationDeps: true,
    tsConfig: { fileName: 'tsconfig.page.json' },
    enhancedResolveOptions: {
      extensions: ['.ts', '.vue', '.js', '.json'],
      exportsFields: ['exports'],
      conditionNames: ['import', 'browser', 'default'],
    },
    cache: { folder: 'node_modules/.cache/dependency-cruiser', strategy: 'content' },
  },
};
