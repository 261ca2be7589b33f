// The phone shell's settings. `npm run phone` makes the projects from them.
import type { CapacitorConfig } from '@capacitor/cli'
import { loadEnv } from 'vite'

const settings = loadEnv('production', process.cwd(), ['VITE_', 'PHONE_'])
// What QR codes say is only passed on: the app itself never goes there.
const servers = Object.keys(settings).filter(name => !name.startsWith('VITE_QR_'))
const plainHttp = servers.some(name => settings[name].startsWith('http:'))
const folder = process.env.PHONE_FOLDER ?? 'phone'

export default {
  appId: settings.PHONE_APP_ID,
  appName: 'Brellin运维',
  webDir: process.env.PHONE_WEB ?? 'dist',
  backgroundColor: '#f8f8f8',
  // Pictures come from the servers, too.
  android: { path: `${folder}/android`, allowMixedContent: plainHttp, minWebViewVersion: 98 },
  ios: { path: `${folder}/ios` },
  plugins: {
    // The app hides the splash picture when its first page stands; this is for the case that it never does.
    SplashScreen: { launchShowDuration: 10000 },
    StatusBar: { overlaysWebView: true, style: 'LIGHT', backgroundColor: '#f8f8f8' },
    // phone/MainActivity.java keeps the page off the navigation bar. The shell would also make it smaller for a keyboard.
    SystemBars: { insetsHandling: 'disable', style: 'LIGHT' },
  },
} satisfies CapacitorConfig
