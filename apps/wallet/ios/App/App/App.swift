import SwiftUI
import BranchSDK
import Capacitor

@main
struct CapacitorApp: App {
    @UIApplicationDelegateAdaptor(AppDelegate.self) var appDelegate

    var body: some Scene {
        WindowGroup {
            CapacitorView()
                .ignoresSafeArea()
                .onOpenURL { url in
                    if isNew(url) { Branch.getInstance().handleDeepLink(url) }
                    SceneDelegateProxy.shared.handle(openURL: url)
                }
                .onContinueUserActivity(NSUserActivityTypeBrowsingWeb) { activity in
                    if isNew(activity.webpageURL) { Branch.getInstance().continue(activity) }
                    SceneDelegateProxy.shared.handle(userActivity: activity)
                }
        }
    }
}

private var lastLink: (url: URL?, time: Date) = (nil, .distantPast)

/// SwiftUI passes a universal link on as a URL or as an activity. If it does both, the link must still open only once.
private func isNew(_ url: URL?) -> Bool {
    defer { lastLink = (url, Date()) }
    return url != lastLink.url || Date().timeIntervalSince(lastLink.time) > 1
}
