
/// Capacitor accepts messages from all frames in its web view. The app also shows pages of other servers in frames,
/// which must not use the phone's functions. So this class ignores all messages that don't come from the app itself.
class AppViewController: CAPBridgeViewController, WKScriptMessageHandler {
    override func capacitorDidLoad() {
        super.capacitorDidLoad()
        let messages = webView?.configuration.userContentController
        messages?.removeScriptMessageHandler(forName: "bridge")
        messages?.add(self, name: "bridge")
    }

    func userContentController(_ controller: WKUserContentController, didReceive message: WKScriptMessage) {
        guard message.frameInfo.isMainFrame else { return }
        (webView?.navigationDelegate as? WKScriptMessageHandler)?.userContentController(controller, didReceive: message)
    }
}
