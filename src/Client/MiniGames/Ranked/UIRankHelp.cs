namespace Client;

/// <summary>The rules of the ranked mode, with the rewards that the player can currently get.</summary>
public sealed class UIRankHelp : Component
{
    /// <summary>One text for each kind of reward: none, coins or scratch tickets.</summary>
    public SceneObject[] _childArray = [];

    protected override void OnStart()
    {
        for (var i = 0; i < _childArray.Length; i++) _childArray[i].IsActive = i == (int)DataManager.Instance.QualifyingReward;
    }
}
