/*
 * Supplies the texts, window names and rules picture of the apple contest to the shared contest
 * code, and sends players home when the picking begins.
 */
namespace Client;

/// <summary>A contest in which teams carry apples from the trees to their baskets.</summary>
public sealed class AppleContestActivity : ActivityBase
{
    public override ActivityType activityType => ActivityType.AppleContest;

    private protected override string StartHint => "活动已开始，抓紧收集苹果吧～";

    private protected override string ScorePanel => UIDef.UIAppleContestScoreInfo;

    private protected override string TeamWindow => UIDef.UIAppleContestTeamDetail;

    private protected override string ContestWindow => UIDef.UIAppleContestDetail;

    public override string GetActivityName() => "摘苹果比赛";

    public override string GetActivityInfoImgPath() => "UI/Common/Textures/img_explain_apple";

    public override void OnActivityStateChanged(ActivityState previousState)
    {
        var data = DataManager.Instance;
        // Only the step from Start to Gaming counts. Someone who joins a running contest goes from
        // Unknown to Gaming and isn't moved, and neither are the host and spectators.
        if (previousState == ActivityState.Start && data is { activityState: ActivityState.Gaming, activityRole: ActivityRole.Player })
            GameManager.Instance.SelfGetHomeImmediately();
    }
}
