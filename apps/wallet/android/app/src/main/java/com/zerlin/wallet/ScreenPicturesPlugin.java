package com.zerlin.wallet;

import android.app.Activity;
import android.view.WindowManager;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/** Forbids screenshots and recordings while the page shows a recovery phrase, and its picture in the app switcher. */
@CapacitorPlugin(name = "ScreenPictures")
public class ScreenPicturesPlugin extends Plugin {

    static void allow(Activity activity) {
        activity.getWindow().clearFlags(WindowManager.LayoutParams.FLAG_SECURE);
    }

    @PluginMethod
    public void forbid(PluginCall call) {
        getActivity().runOnUiThread(() -> {
            getActivity().getWindow().addFlags(WindowManager.LayoutParams.FLAG_SECURE);
            call.resolve();
        });
    }

    @PluginMethod
    public void allow(PluginCall call) {
        getActivity().runOnUiThread(() -> {
            allow(getActivity());
            call.resolve();
        });
    }
}
