/*
 * Creates the circles of stars when the contest enters the Gaming state, and destroys them in
 * other states or on Clear. The circles are built from the lights in the game-ready data and kept
 * by light ID until their removal. Those who take part as a Player also give each circle their own
 * player and ClaimPoint as its callback. Other roles see the circles without being able to score.
 */
namespace Client;

/// <summary>A contest in which players earn points by standing in circles of stars. The circles move across the woods.</summary>
public sealed class ShiningLightActivity : ActivityBase
{
    private readonly Dictionary<int, LightCircle> circles = [];

    public override ActivityType activityType => ActivityType.ShiningLight;

    public override string GetActivityName() => "明星闪耀";

    public override string GetActivityInfoImgPath() => "UI/Common/Textures/img_explain_star";

    public override void OnActivityStateChanged(ActivityState previousState)
    {
        base.OnActivityStateChanged(previousState);
        var data = DataManager.Instance;
        if (data.activityState != ActivityState.Gaming) RemoveCircles();
        else if (data.activityRole != ActivityRole.None) CreateCircles(data);
    }

    public override void Clear()
    {
        base.Clear();
        RemoveCircles();
    }

    private static void ClaimPoint(LightCircle circle)
    {
        // The effect appears at once, without waiting for an answer to the request below.
        GameManager.Instance.selfPlayer?.ShowScoreIncEffect();
        GameService.Instance.StarLightAddScore(circle.circleId, circle.Transform.Position);
    }

    private void CreateCircles(DataManager data)
    {
        // Start from an empty scene, because overwriting an entry in the dictionary would leave
        // its old circle behind with nothing to destroy it.
        RemoveCircles();
        var self = GameManager.Instance.selfPlayer;
        var plays = data.activityRole == ActivityRole.Player;
        // Missing game-ready data gives an empty list, so no circles appear. A light whose circle
        // can't be created is skipped.
        foreach (var light in data.gameReadyData?.StarLightData?.StarLights ?? [])
            if (LightCircle.Create([.. light.TrackPointGroupId], light.Id, plays ? self : null, plays ? ClaimPoint : null) is { } circle)
                circles[light.Id] = circle;
    }

    private void RemoveCircles()
    {
        foreach (var circle in circles.Values) Util.DestroySceneObject(circle);
        circles.Clear();
    }
}
