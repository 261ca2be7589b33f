
/// The shell hears every frame of its web view. The app shows pages of other servers in frames: they get no answer.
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
