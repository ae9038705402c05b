// Which module may import which. Other modules import only a module's index.ts.

const modules = {
  host: [],
  basics: [],
  protocol: [],
  records: ['protocol'],
  calibration: ['protocol', 'records'],
  conversion: ['protocol', 'records'],
  core: ['host/bridge'],
  device: ['core', 'protocol', 'records', 'host/bridge'],
  ui: ['core'],
  charts: ['ui', 'core'],
  app: ['core', 'device', 'ui', 'protocol', 'records', 'calibration', 'conversion', 'host/bridge'],
  pages: ['app', 'core', 'device', 'ui', 'charts', 'protocol', 'records', 'calibration', 'conversion'],
};

/** Modules of plain TypeScript: the same code runs on the page, in workers and in Node. */
const plainModules = '^src/(basics|protocol|records|calibration|conversion)/';

// The only file that both host and page use.
const bridgeTypes = '^src/host/bridge-types\\.ts$';

function allowed(from) {
  return modules[from]
    .map((module) => (module === 'host/bridge' ? bridgeTypes : `^src/${module}/`))
    .concat(`^src/${from}/`, from === 'host' ? [] : '^src/basics/');
}

const moduleRules = Object.keys(modules).map((module) => ({
  name: `${module}-imports-only-allowed-modules`,
  severity: 'error',
  from: { path: `^src/${module}/` },
  to: { path: '^src/', pathNot: allowed(module) },
}));

module.exports = {
  forbidden: [
    { name: 'no-import-cycles', severity: 'error', from: {}, to: { circular: true } },
    {
      name: 'import-modules-through-index',
      comment: 'Other modules may import only the index.ts of a module, and the entries listed here.',
      severity: 'error',
      from: { path: '^src/([^/]+)/' },
      to: {
        path: '^src/[^/]+/',
        pathNot: [
          '^src/$1/',
          '^src/[^/]+/index\\.ts$',
          '^src/records/files/index\\.ts$',
          '^src/protocol/(families|docs)/index\\.ts$',
          '^src/(protocol|records)/talvane/index\\.ts$',
          '^src/charts/kit/index\\.ts$',
          '^src/core/workers/index\\.ts$',
          '^src/conversion/page-side\\.ts$',
          bridgeTypes,
        ],
      },
    },
    {
      name: 'pages-import-no-other-page',
      comment: 'A page folder may import pages/shared, but no other page folder.',
      severity: 'error',
      from: { path: '^src/pages/([^/]+)/' },
      to: { path: '^src/pages/', pathNot: ['^src/pages/$1/', '^src/pages/shared/'] },
    },
    {
      name: 'load-record-families-later',
      comment:
        'The record classes of all families are loaded with the code that reads files, not with the first page.',
      severity: 'error',
      from: {
        path: '^src/',
        pathNot: ['^src/(conversion|calibration|records/(files|families))/'],
      },
      to: { path: '^src/records/(files|families)/', dependencyTypesNot: ['type-only', 'dynamic-import'] },
    },
    {
      name: 'load-command-families-later',
      comment: 'The commands of the other instrument families are loaded only when they are needed.',
      severity: 'error',
      from: { path: '^src/', pathNot: ['^src/protocol/(docs/)?families/'] },
      to: {
        path: '^src/protocol/(docs/)?families/',
        dependencyTypesNot: ['type-only', 'dynamic-import'],
      },
    },
    {
      name: 'plain-modules-import-no-framework',
      severity: 'error',
      from: { path: plainModules, pathNot: '\\.test\\.ts$' },
      to: { path: '(^|/)(vue|quasar|pinia|node_modules/@types/node)(/|$)' },
    },
    {
      name: 'only-the-host-imports-node',
      severity: 'error',
      from: { path: '^src/', pathNot: ['^src/host/', '\\.test\\.ts$'] },
      to: { dependencyTypes: ['core'] },
    },
    {
      name: 'device-link-is-below-its-users',
      comment:
        'In device/, text reads lines, link carries them, activity observes both, and connection opens links.',
      severity: 'error',
      from: { path: '^src/device/(text|link)/' },
      to: { path: '^src/device/(activity|connection)/' },
    },
    {
      name: 'device-connection-is-below-the-instrument',
      comment: 'In device/, the connection knows nothing about the instrument whose data it carries.',
      severity: 'error',
      from: { path: '^src/device/((text|link|activity|connection|nmea)/|types\\.ts$)' },
      to: { path: '^src/device/(instrument|firmware|transfers|live)/' },
    },
    ...moduleRules,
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
