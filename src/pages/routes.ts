import { defineAsyncComponent } from 'vue';
import type { RouteComponent, RouteLocation, RouteRecordRaw, RouteRecordSingleView } from 'vue-router';

type Load = () => Promise<RouteComponent>;

function page(name: string, section: string, menuSection: string, component: Load): RouteRecordSingleView {
  return { path: `/${name}`, name, component, meta: { section, menuSection, helpIndex: name } };
}

/** A page that keeps its state, including all choices of the user, while other pages are open. */
function keptPage(
  name: string,
  section: string,
  menuSection: string,
  component: Load,
): RouteRecordSingleView {
  const route = page(name, section, menuSection, component);
  return { ...route, meta: { ...route.meta, isKept: true } };
}

// Every page is loaded when it is first opened. Static imports would be circular, since pages link to each other.
const startPage: Load = () => import('./shell/start/FrontCover.vue');

const pages: RouteRecordRaw[] = [
  { path: '', name: 'main', component: startPage, meta: { section: 'Main', helpIndex: 'main' } },
  page('connection', 'Connection', 'Connection', () => import('./connection/ConnectionPage.vue')),
  page('filePlayback', 'File playback', 'Connection', () => import('./live/file-playback/FilePlayback.vue')),
  page('charts', 'Charts', 'Dashboards', () => import('./live/charts/ChartsPage.vue')),
  page('tables', 'Tables', 'Dashboards', () => import('./live/tables/TablesPage.vue')),
  page('gnssTables', 'GNSS tables', 'Dashboards', () => import('./live/gnss/GnssTables.vue')),
  page('sensors', 'Sensors', 'Dashboards', () => import('./live/sensors/SensorsPage.vue')),
  page('doppler', 'Doppler', 'Dashboards', () => import('./live/doppler/DopplerPage.vue')),
  page('ins', 'INS', 'Dashboards', () => import('./live/ins/InsPage.vue')),
  page('ahrs', 'AHRS', 'Dashboards', () => import('./live/ahrs/AhrsPage.vue')),
  {
    ...page('maintenance', 'Maintenance', 'instrument', () => import('./maintenance/MaintenancePage.vue')),
    props: ({ query }: RouteLocation) => ({ tab: query.tab }),
  },
  page(
    'fileDownload',
    'File download',
    'instrument',
    () => import('./maintenance/files/FileDownloadPage.vue'),
  ),
  page('setup', 'Setup', 'instrument', () => import('./setup/SetupPage.vue')),
  page(
    'onlineCalibration',
    'Online Calibration',
    'instrument',
    () => import('./calibration/online/OnlineCalibration.vue'),
  ),
  page('diagnostics', 'Diagnostics', 'instrument', () => import('./diagnostics/DiagnosticsPage.vue')),
  page(
    'offlineCalibration',
    'Offline calibration',
    'instrument',
    () => import('./calibration/offline/OfflineCalibration.vue'),
  ),
  keptPage(
    'fileConversion',
    'File Conversion',
    'instrument',
    () => import('./conversion/FileConversion.vue'),
  ),
  page(
    'editDataConfig',
    'Edit data configuration',
    'instrument',
    () => import('./conversion/edit-config/EditDataConfig.vue'),
  ),
  page('support', 'Support', 'support', () => import('./support/SupportPage.vue')),
  page('software', 'Software', 'software', () => import('./software/SoftwarePage.vue')),
];

/** The panels of the right drawer. The drawer is open beside a page, so a panel has no route. */
const drawerPanels = {
  commandLineTool: defineAsyncComponent(() => import('./commandline/CommandLineTool.vue')),
  helpGuide: defineAsyncComponent(() => import('./support/help/HelpGuide.vue')),
};

/** The router takes the first route that matches: "/" is the start page, which has no menus. */
export const routes: RouteRecordRaw[] = [
  {
    path: '/',
    component: () => import('./shell/frame/FrontLayout.vue'),
    children: [{ path: '', name: 'unconnected', component: startPage, meta: { helpIndex: 'main' } }],
  },
  {
    path: '/',
    component: () => import('./shell/frame/MainLayout.vue'),
    props: { drawerPanels },
    children: pages,
  },
  { path: '/:catchAll(.*)*', component: () => import('./shell/not-found/ErrorPage404.vue') },
];
