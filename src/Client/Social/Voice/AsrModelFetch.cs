using System.Collections;
using System.Security.Cryptography;
using Platform;

namespace Client;

/// <summary>Downloads the model for speech recognition if the player agrees. The file is used only if its checksum is correct.</summary>
public sealed class AsrModelFetch : Singleton<AsrModelFetch>, IOnClear
{
    private const double StallTimeout = 20;
    private const float HintTime = 3;

    private WebRequest? request;
    private bool isCancelled;

    public bool IsRunning => request is not null;

    /// <summary>How much of the model has been downloaded, from 0 to 1.</summary>
    public float Progress => request?.Progress ?? 0;

    /// <summary>Asks whether the player wants to download the model. During a download, asks whether to cancel it.</summary>
    public void OfferDownload(AsrModel model)
    {
        if (IsRunning)
        {
            UIManager.Instance.ShowSecondaryConfirm(
                "", "语音包正在下载。", [new() { BtnTxtInfo = "继续下载" }, new() { BtnTxtInfo = "取消下载", OnBtnClickAction = CancelDownload }],
                UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue);
            return;
        }
        UIManager.Instance.ShowSecondaryConfirm(
            "", $"要听懂你说的话，需要先下载语音包（约{model.Megabytes}MB，只下载一次）。现在下载吗？",
            [new() { BtnTxtInfo = "下载", OnBtnClickAction = () => Begin(model) }, new() { BtnTxtInfo = "以后再说" }],
            UIMsgSecondaryConfirm.ShowBtnEnum.BlueBlue);
    }

    public void OnClear()
    {
        request?.Dispose();
        request = null;
    }

    private void Begin(AsrModel model)
    {
        if (!IsRunning) FrameRoutineMgr.StartRoutine(DownloadModel(model));
    }

    private void CancelDownload()
    {
        isCancelled = true;
        request?.Dispose();
    }

    private IEnumerator DownloadModel(AsrModel model)
    {
        isCancelled = false;
        var part = model.Path + ".part";
        var hasModel = false;
        for (var i = 0; i < model.Addresses.Length && !hasModel && !isCancelled; i++)
        {
            var load = request = new WebRequest(model.Addresses[i], part, httpClient: HostConnector.WebHttpClient);
            var watch = new StallWatch(World.Current.Time.RealNow, StallTimeout);
            while (!load.IsDone && !watch.IsStalled(load.Progress, World.Current.Time.RealNow)) yield return null;
            load.Dispose();
            // Wait until the cancelled request has closed the file.
            while (!load.IsDone) yield return null;
            // Check the file on another thread, because it is too large to be read within one frame.
            var check = Task.Run(() => TryVerifyAndInstall(load.HasSucceeded, part, model));
            while (!check.IsCompleted) yield return null;
            if (request != load) yield break;
            hasModel = check.Result;
        }
        request = null;
        if (isCancelled) Util.ShowFlyText("已取消下载");
        else if (hasModel) Util.ShowFlyText("语音包下载好了，按住按钮念出指令吧", HintTime);
        else
        {
            var address = model.Addresses[^1];
            UIManager.Instance.ShowMsgBox(
                $"语音包没有下载成功。你可以稍后再试，也可以用浏览器下载：\n{address}\n再放进文件夹：\n{Path.GetDirectoryName(model.Path)}",
                "复制下载地址|知道了", button =>
                {
                    if (button is 0) World.Current.Input.CopyToClipboard?.Invoke(address);
                });
        }
    }

    private static bool TryVerifyAndInstall(bool isDownloaded, string partialFilePath, AsrModel model)
    {
        try
        {
            if (isDownloaded && ComputeSha1(partialFilePath) == model.Sha1)
            {
                File.Move(partialFilePath, model.Path, overwrite: true);
                return true;
            }
            File.Delete(partialFilePath);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            // Treat this like a failed download, so that the player sees the same message.
        }
        return false;
    }

    private static string ComputeSha1(string path)
    {
        using var file = File.OpenRead(path);
        return Convert.ToHexStringLower(SHA1.HashData(file));
    }
}
