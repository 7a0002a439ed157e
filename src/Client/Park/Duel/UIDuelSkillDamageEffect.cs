using System.Globalization;

namespace Client;

/// <summary>How many balloons somebody has just lost or got back.</summary>
public sealed class UIDuelSkillDamageEffect : Component
{
    public Text DamageText;

    public void SetDamage(int changed) => DamageText.Value = changed < 0
        ? string.Create(CultureInfo.InvariantCulture, $"<color=red>{changed}</color><sprite=1>")
        : string.Create(CultureInfo.InvariantCulture, $"<color=green>+{changed}</color><sprite=1>");
}
