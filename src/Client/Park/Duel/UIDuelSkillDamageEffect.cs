namespace Client;

/// <summary>Shows how many balloons a player has just lost or got back in a duel.</summary>
public sealed class UIDuelSkillDamageEffect : Component
{
    public Text DamageText;

    public void SetDamage(int changed) => DamageText.Value = changed < 0
        ? $"<color=red>{changed}</color><sprite=1>"
        : $"<color=green>+{changed}</color><sprite=1>";
}
