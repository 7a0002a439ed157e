/*
 * Keeps the line of text that tells contest participants how long the current phase lasts.
 * RefreshShowText sets up a phase: it restores the color, shows or hides the text and notes the
 * starting point of the countdown. UpdateShowText then renders the current value and relies on
 * that starting point, so a new phase needs a refresh first. TextFormat decides both whether there
 * is a text and how many numbers Show must receive.
 */
namespace Client;

/// <summary>Shows the remaining time during a contest. During the losers' punishment, shows the votes to end it.</summary>
public sealed partial class ActivityBaseUI
{
    private const string GameFormat = "游戏剩余时间 {0:D}:{1:D2}";
    private const string ShowFormat = "惩罚满意度:{0:D}/{1:D}";
    /// <summary>
    /// In milliseconds. The display drops fractions of a second, so 30999 is the highest value that
    /// still reads 0:30, and blinking starts exactly when 0:30 appears.
    /// </summary>
    private const long BlinkTime = 30999;
    private const float NormalRed = 50 / 255f;

    public Text showText;
    public SceneObject showTextObj;

    private Color? showTextColor;
    /// <summary>
    /// The local time at which countDownTime, in whole seconds, was measured. Their difference
    /// gives the countdown without asking for the server time again.
    /// </summary>
    private double beginCountDownTime;
    private long countDownTime;

    /// <summary>The text for the current phase of the contest, or null if there is none.</summary>
    private static string? TextFormat => DataManager.Instance is { activityRole: not ActivityRole.None } data ? data.activityState switch
    {
        ActivityState.Start => "{0:D}秒后开始游戏",
        ActivityState.Gaming => GameFormat,
        ActivityState.Result when data.selfTeamID == data.gameResultData?.DefeatId => "{0:D}秒后开始接收惩罚，即将进入全局语音",
        ActivityState.Result => "{0:D}秒后开始欣赏惩罚，即将进入全局语音",
        ActivityState.Show => ShowFormat,
        _ => null,
    } : null;

    private void RefreshShowText()
    {
        var data = DataManager.Instance;
        // Saved before the first change, so later refreshes start from the designed color and not
        // from the red of a blinking clock.
        showTextColor ??= showText.Color;
        showText.Color = showTextColor.Value with { R = NormalRed, A = 1 };
        showTextObj.IsActive = TextFormat is not null;
        if (TextFormat is null)
        {
            showText.Value = "";
            return;
        }
        var target = data.activityState == ActivityState.Start ? data.gameStartData?.StartTime : data.gameResultData?.ShowStartTime;
        beginCountDownTime = World.Time.RealNow;
        // Server time in milliseconds becomes whole seconds: 12900 ms ahead gives 12. A missing
        // target gives a negative number, which UpdateShowText shows as 0.
        countDownTime = ((target ?? 0) - TimeUtil.GetServerTimeStampToMilliseconds()) / 1000;
        UpdateShowText();
    }

    private void UpdateShowText()
    {
        if (TextFormat is null) return;
        var data = DataManager.Instance;
        switch (data.activityState)
        {
            case ActivityState.Start or ActivityState.Result:
                // With 12 seconds at the refresh and 3.7 seconds passed, this shows 12 - 3 = 9.
                Show(Math.Max(countDownTime - (long)(World.Time.RealNow - beginCountDownTime), 0));
                break;
            case ActivityState.Gaming:
                ShowGameTime((data.gameStartData?.EndTime ?? 0) - TimeUtil.GetServerTimeStampToMilliseconds());
                break;
            case ActivityState.Show:
                Show(data.gameShowData?.Cur ?? 0, data.gameShowData?.Max ?? 0);
                break;
        }
    }

    /// <summary>Shows the remaining time, which blinks in red during the last 30 seconds.</summary>
    private void ShowGameTime(long remainingMilliseconds)
    {
        // Fades once per second. At 12500 ms the distance from the half second is 0 and the text
        // is opaque; at 12250 ms it is 250, so alpha is 1 - 50 / 300, about 0.83; at 12000 ms it
        // is 500 and alpha is 0.
        if (remainingMilliseconds <= BlinkTime)
            showText.Color =
                showText.Color with { R = 1, A = Math.Clamp(1 - (Math.Abs(remainingMilliseconds % 1000 - 500) - 200) / 300f, 0, 1) };
        // This kind of contest can run past its end time. Alpha is set back to 1 because the fade
        // above gives 0 for a negative remainder.
        if (remainingMilliseconds < 1000 && ActivityManager.Instance.GetCurrentActivityType() == ActivityType.GhostChase)
        {
            showText.Color = showText.Color with { R = 1, A = 1 };
            showText.Value = "加时";
            return;
        }
        remainingMilliseconds = Math.Max(remainingMilliseconds, 0);
        // For example, 95400 ms gives 1 and 35, shown as 1:35.
        Show(remainingMilliseconds / 60000, remainingMilliseconds / 1000 % 60);
    }

    /// <summary>
    /// The arguments must fit TextFormat: one integer for the countdowns, two for the game clock
    /// and the votes. Too few would make string.Format throw.
    /// </summary>
    private void Show(params object[] formatArguments) => showText.Value = string.Format(TextFormat!, formatArguments);
}
