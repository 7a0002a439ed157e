namespace Client;

/// <summary>The rules of ranked mode, with the rewards that the player can currently get.</summary>
public sealed class UIRankHelp : Component
{
    /// <summary>The texts for the possible rewards: none, coins, or scratch tickets, in this order.</summary>
    public SceneObject[] _childArray = [];

    protected override void OnStart()
    {
        for (var i = 0; i < _childArray.Length; i++) _childArray[i].IsActive = i == (int)DataManager.Instance.QualifyingReward;
    }
}
