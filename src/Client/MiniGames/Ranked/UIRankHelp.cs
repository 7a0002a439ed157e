namespace Client;

/// <summary>The rules, with what grades are worth here.</summary>
public sealed class UIRankHelp : Component
{
    /// <summary>For no reward, coins, and tickets.</summary>
    public SceneObject[] _childArray = [];

    protected override void OnStart()
    {
        for (var i = 0; i < _childArray.Length; i++) _childArray[i].IsActive = i == (int)DataManager.Instance.QualifyingReward;
    }
}
