namespace Client;

/// <summary>Shows how many balloons a player has just lost or got back in a duel.</summary>
public sealed class UIDuelSkillDamageEffect : Component
{
    public Text DamageText;

    public void SetDamage(int balloonChange) => DamageText.Value = balloonChange < 0
        ? $"<color=red>{balloonChange}</color><sprite=1>"
        : $"<color=green>+{balloonChange}</color><sprite=1>";
}
