package com.zerlin.wallet;

import android.content.Intent;
import com.batch.android.Batch;
import com.batch.android.BatchActivityLifecycleHelper;
import com.getcapacitor.Plugin;
import com.getcapacitor.PluginCall;
import com.getcapacitor.PluginMethod;
import com.getcapacitor.annotation.CapacitorPlugin;

/** Registers the phone with the push service, whose SDK then shows the notices by itself. */
@CapacitorPlugin(name = "PushNotices")
public class PushNoticesPlugin extends Plugin {

    /** The SDK starts once per process, which can outlive the activity and this plugin. */
    private static boolean started = false;

    @PluginMethod
    public void start(PluginCall call) {
        if (!started) {
            started = true;
            Batch.start(call.getString("apiKey"));
            getActivity().getApplication().registerActivityLifecycleCallbacks(new BatchActivityLifecycleHelper());
            // The helper was registered too late to see this activity start.
            Batch.onStart(getActivity());
        }
        Batch.Push.requestNotificationPermission(getContext());
        call.resolve();
    }

    @PluginMethod
    public void setUser(PluginCall call) {
        Batch.Profile.identify(call.getString("id"));
        call.resolve();
    }

    @Override
    protected void handleOnNewIntent(Intent intent) {
        if (started) Batch.onNewIntent(getActivity(), intent);
    }
}
