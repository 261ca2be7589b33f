// The settings of Capacitor, which wraps the web build in a phone app. `npm run phone` creates the Android and iOS
// projects from them.
import type { CapacitorConfig } from '@capacitor/cli'
import { loadEnv } from 'vite'

const settings = loadEnv('production', process.cwd(), ['VITE_', 'PHONE_'])
// The URLs in QR codes don't count, because the app itself never opens them.
const servers = Object.keys(settings).filter(name => !name.startsWith('VITE_QR_'))
const plainHttp = servers.some(name => settings[name].startsWith('http:'))
const folder = process.env.PHONE_FOLDER ?? 'phone'

export default {
  appId: settings.PHONE_APP_ID,
  appName: 'Brellin运维',
  webDir: process.env.PHONE_WEB ?? 'dist',
  backgroundColor: '#f8f8f8',
  // If a server only has plain HTTP, its pictures are mixed content.
  android: { path: `${folder}/android`, allowMixedContent: plainHttp, minWebViewVersion: 98 },
  ios: { path: `${folder}/ios` },
  plugins: {
    // The app hides the splash screen when its first page is ready. This timeout is only for the case that it fails to.
    SplashScreen: { launchShowDuration: 10000 },
    StatusBar: { overlaysWebView: true, style: 'LIGHT', backgroundColor: '#f8f8f8' },
    // phone/MainActivity.java keeps the page above the navigation bar. Capacitor would also shrink it for the keyboard.
    SystemBars: { insetsHandling: 'disable', style: 'LIGHT' },
  },
} satisfies CapacitorConfig
